import { visits } from '../every-page/visits.ts'

export default visits((demo) => ({
  erpGoodsManage: {},
  erpRecycleGoodsManage: {},
  erpGoodsDetail: { id: demo.first('products', 'is_multi_spec = 1').id },
}))
