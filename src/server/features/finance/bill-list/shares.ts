/**
 * One bill may settle the items of several projects, or bring more than the items that it settles. Lists and totals
 * then take the share of it that concerns them, as its allocations tell.
 */
import { and, eq, inArray, isNotNull, isNull, ne, or, sql, type SQL, type SQLWrapper } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { ITEM_KIND } from '@/domain/bills'
import { M_EXP_RELATION_TYPE, M_FLOW_TYPE, M_INCOME_RELATION_TYPE } from '@/domain/codes'
import type { Book, Condition } from '@/server/db/book'
import { sumOf } from '@/server/db/sums'
import { bills } from '@/server/db/tables/bills'
import { allocations } from '@/server/db/tables/open-items'

/** The conditions that this module takes are about these. */
export const settledItems = alias(bills, 'settled_items')
const earnings = alias(bills, 'earnings')

/** A claim's payment may offset debts as well, and must not be counted for both. */
const isNoClaim = ne(settledItems.itemKind, ITEM_KIND.Reimbursement)

/** Such an income or expenditure has no allocations: its head, the use of the advance, has them. */
const comesFromAdvance = ({ flowType, relationType }: typeof bills | typeof earnings) =>
  or(
    and(eq(flowType, M_FLOW_TYPE.Income), eq(relationType, M_INCOME_RELATION_TYPE.PreReceivable)),
    and(eq(flowType, M_FLOW_TYPE.Expenditure), eq(relationType, M_EXP_RELATION_TYPE.PrePayable)),
  )

/** What the bill takes from the items that meet the condition. */
export function takenFrom(book: Book, items: Condition, billId: SQLWrapper = bills.id): SQL<number> {
  const taken = book.db
    .select({ cents: sumOf(allocations.amount) })
    .from(allocations)
    .innerJoin(settledItems, eq(settledItems.id, allocations.itemId))
    .where(and(eq(allocations.billId, billId), items))
  return sql<number>`${taken}`
}

/** Finds the bills that settle these items by way of the items, which is quick where they are few. */
export function settles(book: Book, items: Condition): SQL {
  const settling = book.db
    .select({ id: allocations.billId })
    .from(settledItems)
    .innerJoin(allocations, eq(allocations.itemId, settledItems.id))
    .where(and(eq(settledItems.bookId, book.id), items))
  return inArray(bills.id, settling)
}

/** What bills took from these projects' items. An income or expenditure without a project counts where these say. */
export function projectShares(book: Book, projectIds: number[]) {
  return book.db
    .select({
      billId: sql<number>`coalesce(${earnings.id}, ${allocations.billId})`.as('share_bill_id'),
      projectId: settledItems.projectId,
      cents: allocations.amount,
    })
    .from(settledItems)
    .innerJoin(allocations, eq(allocations.itemId, settledItems.id))
    .leftJoin(earnings, and(eq(earnings.headId, allocations.billId), comesFromAdvance(earnings)))
    .where(and(eq(settledItems.bookId, book.id), inArray(settledItems.projectId, projectIds), isNoClaim))
    .as('project_shares')
}

/** The bills without a project that have a share in this one. */
function sharesInProject(book: Book, projectId: number): Condition {
  const shares = projectShares(book, [projectId])
  return and(inArray(bills.id, book.db.select({ id: shares.billId }).from(shares)), isNull(bills.projectId))
}

/** Those, and the project's own bills. */
export function countsInProject(book: Book, projectId: number): Condition {
  return or(eq(bills.projectId, projectId), sharesInProject(book, projectId))
}

const settlingId = sql`iif(${comesFromAdvance(bills)}, ${bills.headId}, ${bills.id})`

/** Joins incomes and expenditures to their shares, as `allocations` and `settledItems`: in one project, or in any. */
export function joinsShares(book: Book, projectId: number | null): Condition {
  return and(
    eq(allocations.billId, settlingId),
    eq(settledItems.id, allocations.itemId),
    isNoClaim,
    projectId
      ? and(sharesInProject(book, projectId), eq(settledItems.projectId, projectId))
      : and(isNull(bills.projectId), isNotNull(settledItems.projectId)),
  )
}

/** The share in the project of an income or expenditure that has no project of its own. */
export function shareInProject(book: Book, projectId: number, items?: Condition): SQL<number> {
  return takenFrom(book, and(eq(settledItems.projectId, projectId), isNoClaim, items), settlingId)
}
