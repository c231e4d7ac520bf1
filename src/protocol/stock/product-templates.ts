/** The templates that custom products are made from. */
import { z } from 'zod'
import { CustomOrderServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { paging } from '../fields'

export interface ProductTemplateRow {
  id: number
  product_template_name: string
}

export const productTemplateActions = declareActions(CustomOrderServiceUrl, {
  GetProductTemplateList: { request: z.object(paging), reply: reply<{ list: ProductTemplateRow[] }>() },
})

declare module '../declare' {
  interface CustomOrderService extends Declared<typeof productTemplateActions> {}
}
