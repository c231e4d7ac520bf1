/** The change records of receivables and payables, with their running balances. */
import { and, desc, eq, sql, type SQL } from 'drizzle-orm'
import { CHANGE_TYPE, type ChangeType, type ItemKind } from '@/domain/bills'
import { M_CANCELLATION_TYPE } from '@/domain/codes'
import type { Cents } from '@/domain/money'
import { inBook, type Book } from '@/server/db/book'
import { now } from '@/server/db/clock'
import { perDatabase } from '@/server/db/connection'
import { bound, insertInto } from '@/server/db/statements'
import { refuseInexact } from '@/server/db/sums'
import type { Bill, BillChange } from '@/server/db/tables/bills'
import { itemChanges } from '@/server/db/tables/open-items'

const RECORDED_KINDS = [M_CANCELLATION_TYPE.Receive_Debt, M_CANCELLATION_TYPE.Pay_Debt]

interface Occasion {
  cause: Bill
  changeType: ChangeType
  /** Whether the cause writes off the items rather than being one of them. */
  isWriteOff: boolean
}

const queries = perDatabase((db) => {
  const last = (whose: SQL) =>
    db
      .select({ balance: itemChanges.balance, totalBalance: itemChanges.totalBalance })
      .from(itemChanges)
      .where(and(whose, eq(itemChanges.itemKind, bound('itemKind'))))
      .orderBy(desc(itemChanges.id))
      .prepare()
  return {
    insert: insertInto(db, itemChanges),
    lastOfBook: last(eq(itemChanges.bookId, bound('bookId'))),
    lastOfParty: last(eq(itemChanges.counterpartyId, bound('counterpartyId'))),
  }
})

export function recordItemChanges(book: Book, items: readonly BillChange[], occasion: Occasion): void {
  const { cause, changeType, isWriteOff } = occasion
  const { insert, lastOfBook, lastOfParty } = queries(book.db)
  for (const itemKind of RECORDED_KINDS) {
    for (const [counterpartyId, amount] of differencesOf(items, itemKind)) {
      if (amount === 0) continue
      const totalBalance = (lastOfBook.get({ bookId: book.id, itemKind })?.totalBalance ?? 0) + amount
      refuseInexact(totalBalance)
      insert({
        bookId: book.id,
        itemKind,
        counterpartyId,
        billId: cause.id,
        flowType: cause.flowType,
        changeType: isWriteOff && changeType === CHANGE_TYPE.Add ? CHANGE_TYPE.WriteOff : changeType,
        amount,
        balance: counterpartyId === null ? 0 : (lastOfParty.get({ counterpartyId, itemKind })?.balance ?? 0) + amount,
        totalBalance,
        createdAt: now(),
      })
    }
  }
}

/** Makes two counterparties' records one history, whose running balances are what both together had open. */
export function mergeItemChanges(book: Book, fromId: number, toId: number): void {
  const merged = inBook(book, itemChanges, eq(itemChanges.counterpartyId, fromId))
  book.db.update(itemChanges).set({ counterpartyId: toId }).where(merged).run()
  restateItemChanges(book)
}

/** Works the running balances out afresh, after records have gone or changed hands. */
export function restateItemChanges(book: Book): void {
  const { id, amount, itemKind, counterpartyId, balance, totalBalance } = itemChanges
  const ofParty = sql`sum(${amount}) over (partition by ${itemKind}, ${counterpartyId} order by ${id})`
  const running = book.db
    .select({
      id,
      own: sql`iif(${counterpartyId} is null, 0, ${ofParty})`.as('own'),
      total: sql`sum(${amount}) over (partition by ${itemKind} order by ${id})`.as('total'),
    })
    .from(itemChanges)
    .where(inBook(book, itemChanges))
    .as('running')
  book.db
    .update(itemChanges)
    .set({ balance: sql`${running.own}`, totalBalance: sql`${running.total}` })
    .from(running)
    .where(and(eq(id, running.id), sql`(${balance}, ${totalBalance}) <> (${running.own}, ${running.total})`))
    .run()
}

/** By how much each counterparty's open balance has changed. */
function differencesOf(items: readonly BillChange[], itemKind: ItemKind): Map<number | null, Cents> {
  const differences = new Map<number | null, Cents>()
  const add = (item: Bill | undefined, sign: number) => {
    if (item?.itemKind !== itemKind || item.effect !== 'counted') return
    differences.set(item.counterpartyId, (differences.get(item.counterpartyId) ?? 0) + sign * item.balance)
  }
  for (const { before, after } of items) {
    add(before, -1)
    add(after, 1)
  }
  return differences
}
