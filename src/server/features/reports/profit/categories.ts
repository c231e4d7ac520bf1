/** The category filter: which groups each report offers, and which entries a selection keeps. */
import type { SubjectKind } from '@/domain/master-data'
import { getCategoryKey, PROFIT_GROUPS, type ProfitGroup, type ProfitReport } from '@/domain/profit'
import { keysOf } from '@/domain/records'
import type { CategoryGroup } from '@/protocol/reports/profit'
import type { Caller } from '@/server/engines/access'
import { categoriesInOrder, ofKind } from '@/server/features/master-data/categories'
import { nameOfNobody } from '@/server/features/reports/finance-reports'
import { profitSources, type ProfitEntry } from './sources'

const SUBJECTS: Partial<Record<ProfitGroup, SubjectKind>> = { income: 'incometype', expenditure: 'expendituretype' }

/** `always` is in the report whatever is selected, and so is not offered. */
const REPORTS: Record<ProfitReport, { without: ProfitGroup[]; always: ProfitGroup[] }> = {
  profit: { without: ['receivable_bad', 'payable_bad'], always: ['fee'] },
  project_profit: { without: ['stock_balance_diff'], always: [] },
}

export const sourcesOf = (group: ProfitGroup) => profitSources.entries().filter((source) => source.group === group)

export function groupsOf(report: ProfitReport): ProfitGroup[] {
  return keysOf(PROFIT_GROUPS).filter(
    (group) => !REPORTS[report].without.includes(group) && sourcesOf(group).length > 0,
  )
}

export function categoryGroups(caller: Caller, report: ProfitReport): CategoryGroup[] {
  return groupsOf(report)
    .filter((group) => !REPORTS[report].always.includes(group))
    .map((group) => ({ id: group, type: group, name: PROFIT_GROUPS[group].name, child: categoriesOf(caller, group) }))
}

function categoriesOf(caller: Caller, group: ProfitGroup): CategoryGroup['child'] {
  const kind = SUBJECTS[group]
  if (!kind) return []
  const subjects = categoriesInOrder(caller.book, ofKind(kind)).filter(({ parentId }) => parentId === null)
  const hasUnfiled = sourcesOf(group).some((source) => source.hasUnfiled?.(caller))
  return [
    ...subjects.map(({ id, name }) => ({ id, name })),
    ...(hasUnfiled ? [{ name: nameOfNobody('subjectId') }] : []),
  ]
}

/** Which of a group's entries the keys select, or undefined when that is none. No keys at all select everything. */
export function selectionOf(report: ProfitReport, group: ProfitGroup, keys: string[]) {
  if (keys.length === 0 || REPORTS[report].always.includes(group)) return () => true
  const own = new Set(keys.filter((key) => key.split(':')[0] === group))
  if (own.size === 0) return undefined
  return ({ subjectId }: ProfitEntry) => own.has(getCategoryKey(group, SUBJECTS[group] && subjectId))
}
