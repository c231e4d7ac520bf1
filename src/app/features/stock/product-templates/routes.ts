import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    customGoodsTemplateDetail: MayTake<'template_id' | 'template_name'>
    addCustomGoodsTemplate: MayTake<'template_id' | 'template_name'>
    /** `formula_list` and `attrs` are JSON text, for an opener that stores no hand-over. */
    customGoodsTemplateRule: MayTake<'spageName' | 'field_id' | 'field_title' | 'formula_list' | 'attrs'>
    customGoodsDetail: MayTake<'id' | 'product_template_id'>
    addCustomGoods: MayTake<'id' | 'product_template_id'>
  }
}

export default definePages({
  customGoodsTemplateManage: page(() => import('./templates/TemplatesPage.vue')),
  customGoodsTemplateDetail: page(() => import('./templates/TemplateDetailPage.vue')),
  addCustomGoodsTemplate: page(() => import('./editor/TemplateEditor.vue')),
  customGoodsTemplateRule: page(() => import('./formula/FormulaPage.vue')),
  customGoodsManage: page(() => import('./products/ProductsPage.vue')),
  customGoodsDetail: page(() => import('./products/ProductDetailPage.vue')),
  addCustomGoods: page(() => import('./products/ProductForm.vue')),
  commonSelectCustomGoods: page(() => import('./products/CustomGoodsPicker.vue')),
})
