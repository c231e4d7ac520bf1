import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  const unitId = demo.first('units', `name = '盒'`).id

  return {
    erpGoodsClassify: {},
    erpGoodsClassifyMove: {},
    erpGoodsClassifyMerge: { product_type: 'servicetype' },
    commonSelectErpGoodsClassify: {},
    erpUnit: {},
    addErpUnit: { unit_id: unitId },
    commonSelectErpUnit: {},
    selectMultiErpUnit: { unitId, unitName: '盒', viceUnitList: '[{"name":"箱","ratio":"12","is_default":1}]' },
    erpWarehouse: {},
    addErpWarehouse: { warehouse_id: demo.first('warehouses', `name = '西溪门店仓'`).id },
    commonSelectWarehouse: {},
    commonSelectChannel: {},
    erpChannel: {},
    erpUEditor: { title: '编辑文本合同', content: '<p>交货期：<strong>七个工作日</strong></p>' },
  }
})
