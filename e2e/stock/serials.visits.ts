/*
 * Opens the serial number pages, three of them for one product and warehouse.
 */
import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  // The bare column is the whole condition: SQLite accepts rows where it is neither zero nor null.
  const product = demo.first('products', 'has_serials')
  const warehouse_id = demo.first('warehouses').id
  const line = { product_id: product.id, product_name: product.name, warehouse_id }

  return {
    addErpGoodsSN: { ...line, page_type: 'pan', waitStockNum: 3, sn_list: '["ZC1005","ZC1006"]' },
    addErpGoodsHaveSN: { ...line, max_num: 3, sn_list: '["ZC1006"]' },
    erpSelectNoUseSN: { ...line, sn_list: '["ZC1006"]' },
    erpGoodsSnManage: {},
    erpGoodsSnFlow: {},
  }
})
