import { shallowRef } from 'vue'
import { postHttp } from '@/app/core/http'
import { accepted } from '@/app/core/replies'
import { CustomOrderServiceUrl } from '@/domain/services'
import type { CustomOrderType } from '@/domain/template-columns'
import type { ProductTemplateRow } from '@/protocol/stock/product-templates'

const MOST_OFFERED = 100

interface TemplateRequest {
  id: string | number
  order_type?: CustomOrderType
  /** The latest by default. */
  template_version?: string | number
}

export function loadTemplate(fields: TemplateRequest) {
  return postHttp(CustomOrderServiceUrl, { action: 'GetProductTemplateInfo', ...fields })
}

/** The templates that a popup offers; none when they cannot be had. */
export async function loadTemplates(): Promise<ProductTemplateRow[]> {
  const request = postHttp(CustomOrderServiceUrl, {
    action: 'GetProductTemplateList',
    pageSize: MOST_OFFERED,
    pageIndex: 1,
  })
  return (await accepted(request, { tell: false }))?.list ?? []
}

/** Loads them once. `onFirst` is for a page that starts on the first. */
export function useTemplates(onFirst?: (template: ProductTemplateRow) => unknown) {
  const templates = shallowRef<ProductTemplateRow[]>([])
  void loadTemplates().then((list) => {
    templates.value = list
    if (list[0]) onFirst?.(list[0])
  })
  return templates
}
