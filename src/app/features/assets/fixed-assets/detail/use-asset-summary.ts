import { shallowRef } from 'vue'
import { postHttp } from '@/app/core/http'
import { useRecordLoad } from '@/app/ui/form/use-record-load'
import { AssetServiceUrl } from '@/domain/services'
import type { AssetRow } from '@/protocol/assets/assets'
import { OR_DASHES } from '../wording'

/** The asset at the head of a form that acts on it. The form saves nothing of it, and so works without it. */
export function useAssetSummary(assetId: string) {
  const asset = shallowRef<Partial<AssetRow>>({})
  useRecordLoad({
    when: assetId !== '',
    request: () => postHttp(AssetServiceUrl, { action: 'GetAssetInfo', assetId }),
    fill: (reply) => (asset.value = reply.AssetInfo),
    refusal: 'tip',
    fallback: '获取资产信息失败',
    offline: '获取资产信息失败，请稍后重试',
  })
  return asset
}

export const NAME_ROWS = [
  ['资产名称:', 'asset_name', OR_DASHES],
  ['资产编号:', 'asset_no', OR_DASHES],
] as const
