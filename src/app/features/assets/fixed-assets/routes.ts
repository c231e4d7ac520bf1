import { definePages, page } from '@/app/core/pages'
import type { MayTake } from '@/app/platform/address'

declare module '@/app/platform/address' {
  interface PageQueries {
    assetList: MayTake<'keyword'>
    addAsset: MayTake<'asset_id'>
    assetDetail: Takes<'id'>
    receiveAndReturnAsset: Takes<'id', 'type'>
    disposalAsset: Takes<'id'>
  }
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    addAssetNo: {
      query: MayTake<'asset_name' | 'quantity' | 'returnType' | 'sn_list'>
      answer: { return_type: string; sn_list: string[] }
    }
  }
}

export default definePages({
  assetManage: page(() => import('./AssetHub.vue')),
  assetList: page(() => import('./list/AssetList.vue')),
  assetPrintList: page(() => import('./labels/PrintList.vue')),
  addAsset: page(() => import('./form/AssetForm.vue')),
  addAssetNo: page(() => import('./form/AssetNumbersPage.vue')),
  assetDetail: page(() => import('./detail/AssetDetail.vue')),
  receiveAndReturnAsset: page(() => import('./detail/HandoverForm.vue')),
  disposalAsset: page(() => import('./detail/DisposalForm.vue')),
  assetLog: page(() => import('./log/AssetLogPage.vue')),
  assetCalculateList: page(() => import('./depreciation/PostingPage.vue')),
  assetDepreciation: page(() => import('./depreciation/RecordsPage.vue')),
})
