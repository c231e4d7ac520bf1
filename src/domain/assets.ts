/** Fixed assets: the states of one, and the kinds of entry in its log. */

export const ASSET_STATUS = { Idle: 0, InUse: 1, Disposed: 2 } as const
export type AssetStatus = (typeof ASSET_STATUS)[keyof typeof ASSET_STATUS]

export const ASSET_LOG_TYPE = { Added: 1, Received: 2, Returned: 3, Depreciated: 4, Disposed: 5 } as const
export type AssetLogType = (typeof ASSET_LOG_TYPE)[keyof typeof ASSET_LOG_TYPE]

export const DISPOSAL_TYPE = { Sale: 1, Scrap: 2 } as const
export type DisposalType = (typeof DISPOSAL_TYPE)[keyof typeof DISPOSAL_TYPE]
export const DISPOSAL_NAMES: Record<DisposalType, string> = { 1: '出售', 2: '报废' }

/** Handing an asset to an employee, and taking it back. */
export const HANDOVERS = { receive: '领用', return: '退还' } as const
export type Handover = keyof typeof HANDOVERS

/** What a filter of an asset request holds to mean "all". */
export const ALL_VALUES = '99'

/** The only `depreciation_type`. */
export const STRAIGHT_LINE = 1

export const MAX_ASSET_TEXT = 50
export const MAX_ASSET_REMARK = 200
