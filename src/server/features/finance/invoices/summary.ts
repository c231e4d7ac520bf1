/** The three amounts of invoicing by counterparty or by project. What names none is gathered in a last row of id 0. */
import { and, asc, desc, eq, gt, inArray, isNull, sql, type SQL } from 'drizzle-orm'
import { unionAll, type SQLiteColumn } from 'drizzle-orm/sqlite-core'
import { INVOICE_SORT, type InvoiceType } from '@/domain/invoices'
import type { SummaryRequest } from '@/protocol/finance/invoices'
import type { Condition } from '@/server/db/book'
import { containing, idsOf, matching, pageOf } from '@/server/db/search'
import { sumOf } from '@/server/db/sums'
import { bills } from '@/server/db/tables/bills'
import { counterparties, projects } from '@/server/db/tables/master-data'
import type { Caller } from '@/server/engines/access'
import { visibleInvoices } from './invoices'
import { billInvoicing, invoices } from './tables'
import { amountsOf, INVOICE_SUMS, totalsFor } from './totals'
import { selectWaiting, waitingIn } from './waiting-bills'

interface Grouping {
  table: typeof counterparties | typeof projects
  key: 'counterpartyId' | 'projectId'
  unnamed: string
  criteria(request: SummaryRequest): Condition
}

export const BY_COUNTERPARTY: Grouping = {
  table: counterparties,
  key: 'counterpartyId',
  unnamed: '未填来往单位',
  criteria: (request) =>
    and(
      matching(counterparties.id, request.payee_id),
      matching(counterparties.groupId, request.customergroup_id),
      matching(counterparties.labelId, request.customertype_id),
    ),
}

export const BY_PROJECT: Grouping = {
  table: projects,
  key: 'projectId',
  unnamed: '未关联项目',
  criteria: (request) => matching(projects.id, request.project_id),
}

function groupsOf(caller: Caller, { table, key, criteria }: Grouping, request: SummaryRequest, type: InvoiceType) {
  const { book } = caller
  const search = and(criteria(request), containing(request.keyword, table.name))
  const found = idsOf(book, table, search)
  const among = (column: SQLiteColumn) => search && inArray(column, found)
  const columns = (id: SQLiteColumn, sums: Partial<Record<'waiting' | keyof typeof INVOICE_SUMS, SQL>>) => {
    const column = (name: keyof typeof sums) => sql<number>`${sums[name] ?? sql`0`}`.as(name)
    return {
      groupId: sql<number | null>`${id}`.as('grouped_by'),
      waiting: column('waiting'),
      opened: column('opened'),
      pre: column('pre'),
      balance: column('balance'),
    }
  }

  const parts = unionAll(
    selectWaiting(book, columns(bills[key], { waiting: sumOf(billInvoicing.waiting) }))
      .where(
        and(
          waitingIn(caller, type),
          among(bills[key]),
          request.exclude_minus ? gt(billInvoicing.waiting, 0) : undefined,
        ),
      )
      .groupBy(bills[key]),
    book.db
      .select(columns(invoices[key], INVOICE_SUMS))
      .from(invoices)
      .where(visibleInvoices(caller, eq(invoices.type, type), among(invoices[key])))
      .groupBy(invoices[key]),
  ).as('parts')

  const waiting = sumOf(parts.waiting)
  const sortType = request.sort_type ?? INVOICE_SORT.Usual
  const order = {
    [INVOICE_SORT.Usual]: asc(table.sort),
    [INVOICE_SORT.Ascending]: asc(waiting),
    [INVOICE_SORT.Descending]: desc(waiting),
  }
  return book.db
    .select({
      id: table.id,
      name: table.name,
      waiting,
      opened: sumOf(parts.opened),
      pre: sumOf(parts.pre),
      balance: sumOf(parts.balance),
    })
    .from(parts)
    .leftJoin(table, eq(table.id, parts.groupId))
    .groupBy(table.id)
    .having(request.unopened_only ? gt(waiting, 0) : undefined)
    .orderBy(isNull(table.id), order[sortType], table.id)
    .all()
}

/** The groups are summed in SQL, and once: there are few enough of them for the page and the totals to share. */
export function summarise(caller: Caller, grouping: Grouping, request: SummaryRequest) {
  const { limit, offset } = pageOf(request)
  const asked = groupsOf(caller, grouping, request, request.invoice_type)
  return {
    rows: asked.slice(offset, offset + limit).map((group) => ({
      id: group.id ?? 0,
      name: group.name ?? grouping.unnamed,
      ...amountsOf(group),
    })),
    totals: totalsFor(caller, request, (type) => {
      const groups = type === request.invoice_type ? asked : groupsOf(caller, grouping, request, type)
      const sum = (figure: 'waiting' | 'opened' | 'pre' | 'balance') =>
        groups.reduce((total, group) => total + group[figure], 0)
      return { waiting: sum('waiting'), opened: sum('opened'), pre: sum('pre'), balance: sum('balance') }
    }),
  }
}
