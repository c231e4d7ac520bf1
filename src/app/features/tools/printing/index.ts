export type { AssetLabel } from './layouts/asset-label'
export type { GoodsLabel } from './layouts/goods-label'
export { beginAssetLabels, printGoodsLabels, printOrderReceipt } from './runs'
