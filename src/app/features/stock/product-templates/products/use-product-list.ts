import { postHttp } from '@/app/core/http'
import { useClassedList } from '@/app/features/stock/goods-picker'
import { useSearchList } from '@/app/ui/list/use-search-list'
import { CustomOrderServiceUrl } from '@/domain/services'
import type { CustomProductRow } from '@/protocol/stock/product-templates'

export const productIdOf = ({ id, product_id }: CustomProductRow) => product_id || id

/** The products of one template, narrowed by its classes and a keyword. */
export function useProductList(templateId: () => string | number | undefined) {
  const narrowing = useClassedList(() => {
    const product_template_id = templateId()
    return product_template_id ? { category_type: 'customproducttype', product_template_id } : undefined
  })
  const { fixed, reloadWhen, tell } = narrowing.listOptions
  const list = useSearchList({
    fixed: () => ({ product_template_id: templateId() ?? '', ...fixed() }),
    load: (fields) => postHttp(CustomOrderServiceUrl, { action: 'GetProductList', ...fields }),
    rows: (reply) => reply.list,
    reloadOn: ['Custom_Goods_List_Page_Refresh'],
    reloadWhen: () => `${templateId()} ${reloadWhen()}`,
    tell,
  })
  return { narrowing, list }
}
