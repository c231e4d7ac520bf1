/*
 * Opens the custom goods pages with a glass and a door template, both looked up by name in the
 * demo data.
 */
import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  const glass = { product_template_id: demo.first('product_templates', `name = '玻璃'`).id }
  const template_id = demo.first('product_templates', `name = '门窗'`).id
  // The product is searched by its template, so the two ids in this pair belong together.
  const door = {
    id: demo.first('custom_products', `template_id = ${template_id}`).id,
    product_template_id: template_id,
  }

  return {
    customGoodsTemplateManage: {},
    customGoodsTemplateDetail: { template_id },
    addCustomGoodsTemplate: { template_id },
    customGoodsTemplateRule: { attrs: '[{"field":"field1","field_title":"长","control_type":"1"}]' },
    customGoodsManage: {},
    customGoodsDetail: door,
    addCustomGoods: door,
    commonSelectCustomGoods: glass,
  }
})
