/** The one filter behind the bill list and its totals. */
import {
  and,
  between,
  eq,
  gte,
  inArray,
  isNotNull,
  isNull,
  lt,
  lte,
  ne,
  notInArray,
  or,
  sql,
  type SQL,
} from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import { ADVANCE_CATEGORIES, DATA_TYPE, FIXED_CATEGORY_NAMES, ITEM_KIND, OVERDUE } from '@/domain/bills'
import { M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import { addDays, today } from '@/domain/dates'
import { UNASSIGNED } from '@/domain/drill-down'
import { parseDecimal, toCents } from '@/domain/money'
import type { BillFilter } from '@/protocol/bill-list'
import { inBook, type Book, type BookTable, type Condition } from '@/server/db/book'
import { containing } from '@/server/db/search'
import { employees } from '@/server/db/tables/access'
import { bills } from '@/server/db/tables/bills'
import { accounts, categories, counterparties, projects } from '@/server/db/tables/master-data'
import type { Caller } from '@/server/engines/access'
import { billKinds, billScope } from '@/server/engines/bills'
import { projectDetailAmount } from './basis'
import { kindsOf, modeOf, type ListMode } from './modes'
import { countsInProject, settledItems, settles, takenFrom } from './shares'

const ADVANCE_TYPES: FlowType[] = [M_FLOW_TYPE.PreReceivable, M_FLOW_TYPE.PrePayable]
const ADVANCE_ROLES = { [DATA_TYPE.Items]: 'advance', [DATA_TYPE.Uses]: 'use', [DATA_TYPE.Refunds]: 'refund' } as const

export interface Selection {
  where: Condition
  /** False when the list holds all bills of its kinds, or of its account: running totals then answer for it. */
  isNarrowed: boolean
  /** The flows of one account add up in its own currency, as its balance does. */
  isOfOneAccount?: boolean
  /** What each bill is listed at, where that may be less than its amount. */
  share?: SQL<number>
}

export function selectBills(caller: Caller, filter: BillFilter): Selection {
  const { book } = caller
  const mode = modeOf(filter)
  const kinds = kindsOf(filter)
  const { inProject, share } = attribution(book, filter)
  const byLine = and(inProject, ...lineCriteria(book, filter))
  const narrowing = and(
    byLine,
    share && ne(share, 0),
    ...headCriteria(book, filter),
    ...debtCriteria(filter),
    billScope(caller, kinds),
  )
  const byAccount = is(bills.accountId, filter.paytype_id)
  const namesKinds = Boolean(filter.flow_type) || filter.flow_type2.length > 0
  const listed = listedIn(mode, byLine !== undefined || share !== undefined || byAccount !== undefined)
  return {
    where: inBook(
      book,
      bills,
      namesKinds ? inArray(bills.flowType, kinds) : amongAll(kinds),
      listed,
      byAccount,
      narrowing,
    ),
    isOfOneAccount: mode === 'account' && byAccount !== undefined,
    isNarrowed: narrowing !== undefined || (mode === 'kind' ? byAccount !== undefined : namesKinds),
    share,
  }
}

/**
 * Which bills belong to the project searched for, and what each is listed at. A list of write-offs goes by the items
 * that they settle, so that its total is what those items have lost.
 */
function attribution(book: Book, filter: BillFilter): { inProject: Condition; share?: SQL<number> } {
  const { flow_type, data_type, project_id } = filter
  if (filter.is_project_detail && project_id)
    return { inProject: countsInProject(book, project_id), share: projectDetailAmount(book, project_id) }

  const ofProject = belongsTo(settledItems.projectId, project_id)
  const debts = flow_type === M_FLOW_TYPE.Income ? ITEM_KIND.Receive_Debt : ITEM_KIND.Pay_Debt
  const isOfWriteOffs =
    flow_type === M_FLOW_TYPE.BadBill || data_type === DATA_TYPE.Uses || data_type === DATA_TYPE.Refunds
  const items = filter.is_received ? and(ofProject, eq(settledItems.itemKind, debts)) : isOfWriteOffs && ofProject
  if (!items) return { inProject: belongsTo(bills.projectId, project_id) }
  return { inProject: ofProject && settles(book, items), share: takenFrom(book, items) }
}

/** Naming the few kinds that are left out lets SQLite read the rest in date order. */
function amongAll(kinds: FlowType[]): Condition {
  const leftOut = billKinds.entries().filter(({ flowType }) => !kinds.includes(flowType))
  return notInArray(
    bills.flowType,
    leftOut.map(({ flowType }) => flowType),
  )
}

/**
 * Flows are the bills that count, line by line. A list by kind also shows what awaits audit or was rejected,
 * and shows a multi-line bill as one, unless it is searched for something that differs from line to line.
 */
function listedIn(mode: ListMode, searchesLines: boolean): Condition {
  const flows = and(eq(bills.effect, 'counted'), ne(bills.part, 'sum'))
  const conditions: Record<ListMode, Condition> = {
    kind: and(isNull(bills.deletedAt), ne(bills.part, searchesLines ? 'sum' : 'line')),
    flows,
    account: and(flows, isNotNull(bills.accountId)),
    fees: and(flows, isNotZero(bills.fee)),
    recycleBin: and(rarely(isNotNull(bills.deletedAt)), isNull(bills.headId)),
  }
  return conditions[mode]
}

const is = (column: SQLiteColumn, value: number | null) => (value === null ? undefined : eq(column, value))

const belongsTo = (column: SQLiteColumn, id: number | null) => (id === UNASSIGNED ? isNull(column) : is(column, id))

/** A literal, because SQLite matches a partial index against the text of the query. */
const isNotZero = (column: SQLiteColumn) => sql`${column} <> 0`

/** Steers SQLite to the small index that serves the condition, also before it has statistics. */
const rarely = (condition: SQL) => sql`likelihood(${condition}, 0.001)`

const idsOf = (book: Book, table: BookTable, where: Condition) =>
  book.db
    .select({ id: table.id })
    .from(table)
    .where(inBook(book, table, where))

function lineCriteria(book: Book, filter: BillFilter): Condition[] {
  const { group_id } = filter
  return [
    subjectCriterion(book, filter),
    is(bills.counterpartyId, filter.payee_id),
    group_id === null
      ? undefined
      : inArray(bills.counterpartyId, idsOf(book, counterparties, belongsTo(counterparties.groupId, group_id))),
  ]
}

/** A first-level subject stands for all that is under it, unless some of its own children are named too. */
function subjectCriterion(book: Book, { flow_type, category_ids, category_ids2 }: BillFilter): Condition {
  const subjectIds = category_ids.filter((id) => id > 0)
  const subSubjectIds = category_ids2.filter((id) => id > 0)
  if (subSubjectIds.length === 0) {
    const column = flow_type && FIXED_CATEGORY_NAMES[flow_type] ? bills.category : bills.subjectId
    return subjectIds.length > 0 ? inArray(column, subjectIds) : undefined
  }
  const partlyChosen = book.db
    .select({ id: categories.parentId })
    .from(categories)
    .where(inBook(book, categories, inArray(categories.id, subSubjectIds), isNotNull(categories.parentId)))
  return or(
    inArray(bills.subSubjectId, subSubjectIds),
    and(inArray(bills.subjectId, subjectIds), notInArray(bills.subjectId, partlyChosen)),
  )
}

function headCriteria(book: Book, filter: BillFilter): Condition[] {
  const { sponsor_id, is_need_invoice, start_time, end_time, start_time1, end_time1, start_amount, end_amount } = filter
  return [
    keywordCriterion(book, filter.keyword, filter.flow_type),
    is(bills.status, filter.audit_status ?? filter.status),
    or(is(bills.handlerId, sponsor_id), is(bills.shareholderId, sponsor_id)),
    is(bills.employeeId, filter.employee_id),
    is(bills.departmentId, filter.department_id),
    is(bills.creatorId, filter.creator),
    is(bills.relationType, filter.relation_type),
    is_need_invoice ? eq(bills.needsInvoice, is_need_invoice === 1) : undefined,
    start_time ? gte(bills.date, start_time) : undefined,
    end_time ? lte(bills.date, end_time) : undefined,
    start_time1 ? gte(bills.createdAt, start_time1) : undefined,
    end_time1 ? lte(bills.createdAt, `${end_time1} 23:59:59`) : undefined,
    start_amount === null ? undefined : gte(bills.amount, start_amount),
    end_amount === null ? undefined : lte(bills.amount, end_amount),
  ]
}

/**
 * Finds a bill by its texts, by the name of anything it points at, or by its exact amount; a sum by its lines, and
 * in the list of transfers an out-flow by its in-flow.
 */
export function keywordCriterion(book: Book, keyword: string, listed?: BillFilter['flow_type']): Condition {
  if (!keyword) return undefined
  const named = (table: BookTable & { name: SQLiteColumn }, ...columns: SQLiteColumn[]) =>
    columns.map((column) => inArray(column, idsOf(book, table, containing(keyword, table.name))))
  const matches = or(
    containing(keyword, bills.remark, bills.voucherNo),
    parseDecimal(keyword) ? eq(bills.amount, toCents(keyword)) : undefined,
    ...named(counterparties, bills.counterpartyId),
    ...named(projects, bills.projectId),
    ...named(accounts, bills.accountId),
    ...named(categories, bills.subjectId, bills.subSubjectId, bills.shareholderId),
    ...named(employees, bills.handlerId, bills.employeeId),
  )
  const headsOfMatching = (members: SQL) =>
    inArray(
      bills.id,
      book.db
        .select({ id: bills.headId })
        .from(bills)
        .where(inBook(book, bills, isNotNull(bills.headId), members, matches)),
    )
  return listed === M_FLOW_TYPE.TransferOut
    ? or(matches, headsOfMatching(eq(bills.flowType, M_FLOW_TYPE.TransferIn)))
    : or(matches, and(eq(bills.part, 'sum'), headsOfMatching(eq(bills.part, 'line'))))
}

function debtCriteria(filter: BillFilter): Condition[] {
  const { overdue } = filter
  return [
    advanceCriterion(filter),
    filter.is_received ? isNotNull(bills.relationType) : undefined,
    filter.amount_balance_zero || overdue ? isNotZero(bills.balance) : undefined,
    overdue ? eq(bills.effect, 'counted') : undefined,
    overdue === OVERDUE.PastDue ? lt(bills.dueDate, today()) : undefined,
    overdue === OVERDUE.Within30Days ? between(bills.dueDate, today(), addDays(today(), overdue)) : undefined,
  ]
}

/** `category_id` is always the base category; `data_type` picks the advances, their uses or their refunds. */
function advanceCriterion({ flow_type, data_type, category_id }: BillFilter): Condition {
  if (!flow_type || !ADVANCE_TYPES.includes(flow_type) || (data_type ?? category_id) === null) return undefined
  const chosen = ADVANCE_CATEGORIES.filter(({ advance }) => category_id === null || advance === category_id)
  return inArray(
    bills.category,
    chosen.flatMap((each) => (data_type ? each[ADVANCE_ROLES[data_type]] : Object.values(each))),
  )
}
