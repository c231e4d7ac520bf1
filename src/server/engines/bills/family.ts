/** Finding bills, and the families that they belong to. */
import { and, eq, inArray, ne, notExists, or, sql, type SQL } from 'drizzle-orm'
import { M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import { bookRecords, type Book } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { refuse } from '@/server/db/refusal'
import { bound, selectFrom } from '@/server/db/statements'
import { bills, type Bill } from '@/server/db/tables/bills'
import { dataScope, type Caller } from '../access'
import { isAuditedBy } from '../audit'
import { billKinds } from './kinds'

/** The caller's data rights over bills of the given kinds, or of all kinds; undefined when they see everything. */
export function billScope(caller: Caller, flowTypes?: readonly FlowType[]): SQL | undefined {
  const scopes = billKinds
    .entries()
    .filter(({ flowType }) => flowTypes?.includes(flowType) ?? true)
    .map(({ flowType, area }) => ({
      flowType,
      scope: typeof area === 'function' ? area(caller) : dataScope(caller, area, bills),
    }))
  if (scopes.every(({ scope }) => scope === undefined)) return undefined
  return or(...scopes.map(({ flowType, scope }) => and(eq(bills.flowType, flowType), scope)))
}

/**
 * Lists a multi-line bill once: as a whole, or line by line for someone whose data rights cover only some of its
 * lines, such as those of their own project. It goes together with `billScope`.
 */
export function wholeOrOwnLines(caller: Caller, flowTypes: readonly FlowType[]): SQL | undefined {
  const { book } = caller
  const scope = billScope(caller, flowTypes)
  const seen = book.db.select({ id: bills.id }).from(bills).where(scope).as('seen')
  const seenHead = book.db.select().from(seen).where(eq(seen.id, bills.headId))
  return or(ne(bills.part, 'line'), scope && notExists(seenHead))
}

/** Within the book, whatever the data rights; deleted bills too. */
export const { find: findBill, get: storedBill, all: findBills, exists: hasBills } = bookRecords(bills, '账单')

/** A bill that the caller's data rights cover or that they audit. Given a kind, a member also finds its head. */
export function getBill(caller: Caller, id: number, flowType?: FlowType | null): Bill {
  const named = storedBill(caller.book, id)
  const bill = !flowType || named.flowType === flowType ? named : headOf(caller.book, named)
  return !isSeenBy(caller, bill) || (flowType && bill.flowType !== flowType) ? refuse('账单不存在') : bill
}

export function isSeenBy(caller: Caller, bill: Bill): boolean {
  const scope = billScope(caller, [bill.flowType])
  return scope === undefined || findBill(caller.book, bill.id, scope) !== undefined || isAuditorOf(caller, bill)
}

/** The same as a column, for a query that finds bills by other rights. It gives 1 or 0. */
export function seenBy(caller: Caller): SQL<number> {
  const scope = billScope(caller)
  return sql`${scope ? or(scope, isAuditedBy(caller, bills.id), isAuditedBy(caller, bills.headId)) : 1}`
}

export function isAuditorOf(caller: Caller, bill: Bill): boolean {
  return findBill(caller.book, bill.headId ?? bill.id, isAuditedBy(caller, bills.id)) !== undefined
}

export function headOf(book: Book, bill: Bill): Bill {
  return bill.headId === null ? bill : storedBill(book, bill.headId)
}

/** These members can be for less than their head, which then shows amounts of its own beside theirs. */
const SHARES: FlowType[] = [M_FLOW_TYPE.BadBill, M_FLOW_TYPE.Receivable, M_FLOW_TYPE.Payable]

/**
 * The bill that this one is only a part of: a line, the bad debt of a conversion, or what is still owed on a sold
 * asset. Any other member is for the same amount as its head, such as the debt of a bill on account.
 */
export function wholeOf(book: Book, bill: Bill): Bill | undefined {
  if (bill.headId === null) return undefined
  const head = storedBill(book, bill.headId)
  const isShare = SHARES.includes(bill.flowType) && !(head.isOnAccount && head.amount === bill.amount)
  return bill.part === 'line' || isShare ? head : undefined
}

const members = perDatabase((db) => selectFrom(db, bills, eq(bills.headId, bound('headId'))))

export function membersOf(book: Book, headId: number): Bill[] {
  return members(book.db)({ headId })
}

export function inFamilies(headIds: number[]): SQL | undefined {
  return or(inArray(bills.id, headIds), inArray(bills.headId, headIds))
}

/** The head comes first. */
export function familyOf(book: Book, headId: number): Bill[] {
  const head = findBill(book, headId)
  return head ? [head, ...membersOf(book, headId)] : []
}
