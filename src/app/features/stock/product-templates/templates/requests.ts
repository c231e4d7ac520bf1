import { ref, shallowRef } from 'vue'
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

/** The templates that a popup offers; undefined when they cannot be had. */
export async function loadTemplates(): Promise<ProductTemplateRow[] | undefined> {
  const request = postHttp(CustomOrderServiceUrl, {
    action: 'GetProductTemplateList',
    pageSize: MOST_OFFERED,
    pageIndex: 1,
  })
  return (await accepted(request, { tell: false }))?.list
}

/** After a failure the popup asks for them again. `onFirst` is for a page that starts on the first. */
export function useTemplates(onFirst?: (template: ProductTemplateRow) => unknown) {
  const templates = shallowRef<ProductTemplateRow[]>([])
  const state = ref<'loading' | 'failed' | 'ready'>('loading')

  async function reload() {
    state.value = 'loading'
    const list = await loadTemplates()
    state.value = list ? 'ready' : 'failed'
    if (!list) return
    templates.value = list
    if (list[0]) onFirst?.(list[0])
  }

  void reload()
  return { templates, state, reload }
}
