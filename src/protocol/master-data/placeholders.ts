import { z } from 'zod'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { paging } from '../fields'

export const placeholderActions = declareActions(FinanceServiceUrl, {
  /** A placeholder page draws one sample row for each income bill, and reads nothing of it. */
  GetIncomeList: { request: z.object(paging), reply: reply<{ IncomeList: { id: number }[] }>() },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof placeholderActions> {}
}
