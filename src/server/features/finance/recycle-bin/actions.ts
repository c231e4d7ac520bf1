import { and, eq, inArray, isNotNull, isNull, ne, notInArray, or } from 'drizzle-orm'
import { recycleBinActions } from '@/protocol/finance/recycle-bin'
import { inBook, type Book, type Condition } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import { bills } from '@/server/db/tables/bills'
import { allocations } from '@/server/db/tables/open-items'
import { billScope, purgeBills } from '@/server/engines/bills'
import { writeLog } from '@/server/engines/log'
import { action } from '@/server/http/action'

const idsOf = (book: Book, where: Condition) =>
  book.db
    .select({ id: bills.id })
    .from(bills)
    .where(inBook(book, bills, where))

/**
 * A rejected write-off can still come to count, and would then take from nothing if its item had gone. One that the
 * caller leaves in the bin is outside their data rights.
 */
function refuseIfStillWrittenOff(book: Book, doomed: Condition): void {
  const survivor = book.db
    .select({ voucherNo: bills.voucherNo, deletedAt: bills.deletedAt })
    .from(allocations)
    .innerJoin(bills, eq(bills.id, allocations.billId))
    .where(and(inArray(allocations.itemId, idsOf(book, doomed)), notInArray(allocations.billId, idsOf(book, doomed))))
    .get()
  if (!survivor) return
  const wayOut = survivor.deletedAt === null ? '请先删除该账单' : '请联系管理员清空回收站'
  refuse(`账单${survivor.voucherNo}核销了回收站中的账单，${wayOut}`)
}

/**
 * Removes for good the deleted bills that the caller's data rights cover, each with its whole family. Deleted
 * claims and applications go too, although the bin does not list them.
 */
export const clearRecycleBin = action(recycleBinActions.ClearFinanceFlowRecyclebin, {
  right: ['finance_recyclebin', 'delete'],
  run(caller) {
    const { book } = caller
    const deleted = and(isNotNull(bills.deletedAt), isNull(bills.headId), billScope(caller))
    const heads = idsOf(book, deleted)
    const doomed = or(inArray(bills.id, heads), inArray(bills.headId, heads))
    refuseIfStillWrittenOff(book, doomed)

    // What an edit has dropped is no bill of its own.
    const count = idsOf(book, and(deleted, ne(bills.part, 'line'))).all().length
    const detail = `清空回收站，彻底删除${count}笔账单`
    const found = idsOf(book, doomed).all()
    purgeBills(
      book,
      found.map(({ id }) => id),
    )
    writeLog(caller, { operation: '删除', detail })
  },
})
