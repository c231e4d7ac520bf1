/** Whatever earns or costs something registers here, so that the profit reports name no feature. */
import type { AccountingMode, ProfitGroup } from '@/domain/profit'
import type { Caller } from '@/server/engines/access'
import { defineHook } from '@/server/engines/hooks'
import type { Criteria } from '@/server/features/reports/finance-reports'

interface ProfitCriteria extends Pick<Criteria, 'start' | 'end' | 'projectId' | 'handlerId'> {
  /** While it is false, the entries need not tell their projects. */
  isByProject: boolean
}

/** A sum, made in SQL. Entries of the same row and project are added up. */
export interface ProfitEntry {
  /** In the base currency, and positive as its group shows it: the group gives the sign. */
  cents: number
  /** A first-level subject. It names the row, and the category filter goes by it. */
  subjectId?: number | null
  /** The row's name, where that is not a subject's. */
  name?: string
  /** What has no project is not in the project report. */
  projectId?: number | null
}

export interface ProfitSource {
  /** The category filter offers a group once it has a source. */
  group: ProfitGroup
  /** The one basis on which it counts; both, unless given. */
  only?: AccountingMode
  /** Within the caller's data rights. A source whose records have no handler or project finds none by that filter. */
  entries(caller: Caller, criteria: ProfitCriteria): ProfitEntry[]
  /** For an income or an expenditure: whether any of its records has no subject. */
  hasUnfiled?(caller: Caller): boolean
}

export const profitSources = defineHook<ProfitSource>()
