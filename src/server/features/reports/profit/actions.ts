import { sumCents, type Cents } from '@/domain/money'
import type { ModuleKey } from '@/domain/permissions'
import { PROFIT_GROUPS, type ProfitGroup, type ProfitReport } from '@/domain/profit'
import { keysOf, recordOf } from '@/domain/records'
import { profitActions, type ProfitQuery } from '@/protocol/reports/profit'
import type { Caller } from '@/server/engines/access'
import { figureFormat } from '@/server/engines/figures'
import { criteriaOf, groupedBy, namesOf, roundedTotal, tally } from '@/server/features/reports/finance-reports'
import { action } from '@/server/http/action'
import { categoryGroups, groupsOf, selectionOf, sourcesOf } from './categories'

const MODULES = {
  profit: 'statistics_project_profit',
  project_profit: 'statistics_project_income',
} satisfies Record<ProfitReport, ModuleKey>

function selectedEntries(caller: Caller, report: ProfitReport, query: ProfitQuery) {
  const { accounting_mode: mode, payee_id: employee_id, category_ids, ...filters } = query
  const criteria = { ...criteriaOf(caller.book, { ...filters, employee_id }), isByProject: report === 'project_profit' }
  return groupsOf(report).flatMap((group) => {
    const isSelected = selectionOf(report, group, category_ids)
    if (!isSelected) return []
    return sourcesOf(group)
      .filter(({ only = mode }) => only === mode)
      .flatMap((source) => source.entries(caller, criteria).filter(isSelected))
      .map((entry) => ({ ...entry, group }))
  })
}

/** Each group's total is rounded by itself, so that the profit is the sum of what is shown. */
function totalsOf(entries: ReturnType<typeof selectedEntries>): Record<ProfitGroup | 'profit', Cents> {
  const groups = keysOf(PROFIT_GROUPS)
  const totals = recordOf(groups, (group) => roundedTotal(entries.filter((entry) => entry.group === group)))
  return { ...totals, profit: sumCents(groups.map((group) => PROFIT_GROUPS[group].sign * totals[group])) }
}

export const getProfitCategories = action(profitActions.GetProfitCategories, {
  right: ({ report_type }) => [MODULES[report_type], 'show'],
  run: (caller, { report_type }) => ({ data: categoryGroups(caller, report_type) }),
})

export const getProfitOverview = action(profitActions.GetProfitOverview, {
  right: [MODULES.profit, 'show'],
  run(caller, query) {
    const figure = figureFormat(caller.book)
    const subjectName = namesOf(caller.book, 'subjectId')
    const entries = selectedEntries(caller, 'profit', query)
    const sections = recordOf(groupsOf('profit'), (group) => {
      const own = entries.filter((entry) => entry.group === group)
      const { total, rows } = tally(own, ({ name, subjectId }) => name ?? subjectName(subjectId))
      return { total: figure(total), list: rows.map(({ key, cents }) => ({ name: key, amount: figure(cents) })) }
    })
    return { data: { ...sections, summary: { total: figure(totalsOf(entries).profit) } } }
  },
})

export const getProjectProfitOverview = action(profitActions.GetProjectProfitOverview, {
  right: [MODULES.project_profit, 'show'],
  run(caller, query) {
    const figure = figureFormat(caller.book)
    const projectName = namesOf(caller.book, 'projectId')
    const projects = [...groupedBy(selectedEntries(caller, 'project_profit', query), ({ projectId }) => projectId)]
      .flatMap(([id, entries]) => (id ? { id, totals: totalsOf(entries) } : []))
      .filter(({ totals }) => Object.values(totals).some((cents) => cents !== 0))
      .toSorted((a, b) => b.totals.profit - a.totals.profit || a.id - b.id)

    const list = projects.map(({ id, totals: { other_inbound, other_outbound, ...named } }) => {
      const cells = { ...named, other_in: other_inbound, other_out: other_outbound }
      return {
        project_id: id,
        project_name: projectName(id),
        ...recordOf(keysOf(cells), (cell) => figure(cells[cell])),
      }
    })
    return { data: { totals: { profit: figure(sumCents(projects.map(({ totals }) => totals.profit))) }, list } }
  },
})
