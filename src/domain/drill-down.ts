/** What a page stands on, if anything. It passes this on to the forms that it opens. */
import { named, type Named } from './master-data'
import { isPositive } from './values'

export const DETAIL_TYPE = { Counterparty: 1, Project: 2, Group: 3 } as const

/** In place of a project's or a group's id: the bills that have none. */
export const UNASSIGNED = -1

/** The request field that keeps a list of bills to one counterparty or one project. */
export type BillOwner = { payee_id?: number; project_id?: number }

export interface DrillDown {
  detail_type?: number | string
  detail_id?: number | string
  detail_name?: string
}

/** The record that the page stands on, if it is of that type. */
export function drilledTo(type: number, { detail_type, detail_id, detail_name }: DrillDown): Named | undefined {
  return Number(detail_type) === type && isPositive(detail_id) ? named(Number(detail_id), detail_name) : undefined
}

/** The fields that name a drill-down, in a page's query as in a request. */
export type DrillDownField = keyof DrillDown
