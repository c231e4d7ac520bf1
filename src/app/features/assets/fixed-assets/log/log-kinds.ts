import type { Tone } from '@/app/platform/tone'
import { ASSET_LOG_TYPE, type AssetLogType } from '@/domain/assets'
import type { AssetLogEntry } from '@/protocol/assets/assets'

interface LogKind {
  label: string
  tone: Tone
  /** Only a handover has papers, and opens the popup that shows them. */
  opens?: boolean
}

export const LOG_KINDS: Record<AssetLogType, LogKind> = {
  [ASSET_LOG_TYPE.Added]: { label: '新增', tone: 'primary' },
  [ASSET_LOG_TYPE.Received]: { label: '领用', tone: 'success', opens: true },
  [ASSET_LOG_TYPE.Returned]: { label: '退还', tone: 'warning', opens: true },
  [ASSET_LOG_TYPE.Depreciated]: { label: '折旧', tone: 'purple' },
  [ASSET_LOG_TYPE.Disposed]: { label: '处置', tone: 'danger' },
}

export function kindOf({ log_type }: AssetLogEntry): LogKind {
  return LOG_KINDS[log_type] ?? { label: String(log_type ?? '--'), tone: 'muted' }
}

export const hasPapers = (entry: AssetLogEntry) => kindOf(entry).opens === true && entry.attach_list.length > 0
