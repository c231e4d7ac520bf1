import { ASSET_STATUS } from '@/domain/assets'
import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  const assetThatIs = (status: number) => ({ id: demo.first('assets', `status = ${status}`).id })

  return {
    assetManage: {},
    assetList: {},
    assetPrintList: {},
    addAsset: {},
    addAssetNo: { asset_name: '笔记本电脑', quantity: 3, sn_list: '["NB001","NB002"]' },
    assetDetail: assetThatIs(ASSET_STATUS.Disposed),
    receiveAndReturnAsset: assetThatIs(ASSET_STATUS.Idle),
    disposalAsset: assetThatIs(ASSET_STATUS.Idle),
    assetLog: {},
    assetCalculateList: {},
    assetDepreciation: {},
  }
})
