import { postHttp } from '@/app/core/http'
import { CLASS_KINDS, isClassKind } from '@/domain/class-tree'
import { CategoryServiceUrl } from '@/domain/services'

type TemplateId = string | number | undefined

/** The tree that a page's `product_type` names; that of the products by default. */
export function treeOf(productType: string | undefined) {
  const category_type = productType || 'producttype'
  const isCustom = category_type === 'customproducttype'
  const fields = (templateId: TemplateId) => ({
    category_type,
    product_template_id: isCustom ? (templateId ?? '') : undefined,
  })
  return {
    ...CLASS_KINDS[isClassKind(category_type) ? category_type : 'producttype'],
    type: category_type,
    isCustom,
    fields,
    load: (templateId: TemplateId) =>
      postHttp(CategoryServiceUrl, { action: 'GetMultiCategoryList', ...fields(templateId) }),
  }
}
