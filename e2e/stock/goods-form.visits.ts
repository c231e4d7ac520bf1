import { visits } from '../every-page/visits.ts'

const unitConfigs = [
  { suffix: '', unit_name: '罐' },
  { suffix: '_1', unit_name: '箱' },
]

export default visits((demo) => ({
  addGoods: { goods_id: demo.first('products', 'is_multi_spec').id },
  addServiceGoods: { goods_id: demo.first('products', `type = '5'`).id },
  addErpGoodsSpec: { spec_id: demo.first('library_specs').id },
  editorErpGoodsPresetPrice: { spec_id: demo.first('variants').id, spec_name: '特级+罐' },
  addErpBatchPrice: {
    title: '批量设置销售价',
    price_type: 'sale_price',
    canViewPrice: 'true',
    spec_options: JSON.stringify([{ spec_names: '特级+250g', sale_price: '268.00', unitConfigs }]),
  },
  addErpGoodsInitStock: { stock_id: demo.first('initial_stock_notes').id },
}))
