/** The counterparty, project or group that a drill-down follows. It travels in queries just as it is written here. */
import type { Query } from '@/app/platform/address'
import { fieldOf } from '../filter'
import { toCode } from '@/domain/codes'
import { DETAIL_TYPE, type DrillDownField } from '@/domain/drill-down'

export type Grouping = keyof typeof DETAIL_TYPE

export type DrillTarget = { detail_type: (typeof DETAIL_TYPE)[Grouping]; detail_id: number; detail_name: string }

const DETAILS = {
  [DETAIL_TYPE.Counterparty]: { tag: '客户', field: 'payee_id' },
  [DETAIL_TYPE.Project]: { tag: '项目', field: 'project_id' },
  [DETAIL_TYPE.Group]: { tag: '分组', field: 'group_id' },
} as const

export function drillTargetOf(query: Query<DrillDownField>): DrillTarget {
  return {
    detail_type: toCode(DETAIL_TYPE, query.detail_type) ?? DETAIL_TYPE.Counterparty,
    detail_id: Number(query.detail_id) || 0,
    detail_name: query.detail_name ?? '',
  }
}

/** The request field that keeps a list to the drill-down; nothing for a list of the whole book. */
export function limitTo(detail: DrillTarget | undefined): {
  payee_id?: number
  project_id?: number
  group_id?: number
} {
  return detail ? fieldOf(DETAILS[detail.detail_type].field, detail.detail_id) : {}
}

export const tagOf = (detail: DrillTarget) => DETAILS[detail.detail_type].tag
