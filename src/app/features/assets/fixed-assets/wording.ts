/** How all pages of the area name and draw an asset's state and its figures. */
import { formatMoney } from '@/app/core/formatters'
import type { Tone } from '@/app/platform/tone'
import { ASSET_STATUS, type AssetStatus } from '@/domain/assets'

export const STATUS_LOOKS: Record<AssetStatus, { label: string; tone: Tone }> = {
  [ASSET_STATUS.Idle]: { label: '未使用', tone: 'muted' },
  [ASSET_STATUS.InUse]: { label: '使用中', tone: 'primary' },
  [ASSET_STATUS.Disposed]: { label: '已处置', tone: 'warning' },
}

export const statusLook = (status: AssetStatus) => STATUS_LOOKS[status] ?? STATUS_LOOKS[ASSET_STATUS.Idle]

/** The options of a row whose value may be missing. */
export const OR_DASHES = { placeholder: '--' }

export const yuan = (amount: string | undefined) => `¥${formatMoney(amount || '0.00')}`
