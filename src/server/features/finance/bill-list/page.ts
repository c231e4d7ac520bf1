import type { SQL } from 'drizzle-orm'
import { fromCents } from '@/domain/money'
import type { BillRow } from '@/protocol/finance/bill-list'
import type { Book } from '@/server/db/book'
import type { pageOf } from '@/server/db/search'
import { bills } from '@/server/db/tables/bills'
import { billRows } from '@/server/engines/bills'
import type { Selection } from './filter'

/** One page of the selection. A bill that is listed at a share of its amount also tells the whole. */
export function listedRows(book: Book, selection: Selection, order: SQL[], page: ReturnType<typeof pageOf>): BillRow[] {
  const found = book.db
    .select({ id: bills.id, share: selection.share ?? bills.amount })
    .from(bills)
    .where(selection.where)
    .orderBy(...order)
    .limit(page.limit)
    .offset(page.offset)
    .all()
  return billRows(book, found).map((row, at) => {
    const amount = fromCents(found[at]?.share)
    return amount === row.amount ? row : { ...row, amount, whole_amount: row.amount }
  })
}
