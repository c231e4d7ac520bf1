/**
 * The ledger keeps each payment account equal to the movements of the bills that count. Whatever happens to a
 * bill, its old movement is reversed and its new one applied; the difference is written down as a posting.
 */
import { eq, sql } from 'drizzle-orm'
import type { ChangeType } from '@/domain/bills'
import { M_FLOW_TYPE } from '@/domain/codes'
import { PAR_RATE } from '@/domain/exchange'
import type { Cents } from '@/domain/money'
import { inBook, type Book } from '@/server/db/book'
import { now } from '@/server/db/clock'
import { perDatabase } from '@/server/db/connection'
import { matching } from '@/server/db/search'
import { refuseInexact } from '@/server/db/sums'
import type { Bill, BillChange } from '@/server/db/tables/bills'
import { postings } from '@/server/db/tables/ledger'
import { accounts } from '@/server/db/tables/master-data'
import { todaysRate, worthOf } from '@/server/db/worth'

export { restateAccounts } from './restate'

interface CashTotals {
  inflow: Cents
  outflow: Cents
  balance: Cents
}

/**
 * Of one account in its own currency, or of the whole book in the base currency at today's rates.
 * Initial balances count as flows.
 */
export function cashTotals(book: Book, accountId?: number): CashTotals {
  const rate = accountId ? sql`${PAR_RATE}` : todaysRate(book, accounts.currencyId)
  const { inflow = 0, balance = 0 } =
    book.db
      .select({
        inflow: worthOf(accounts.inflow, undefined, rate),
        balance: worthOf(accounts.balance, undefined, rate),
      })
      .from(accounts)
      .where(inBook(book, accounts, matching(accounts.id, accountId)))
      .get() ?? {}
  return { inflow, outflow: inflow - balance, balance }
}

export function repost(book: Book, changes: readonly BillChange[], changeType: ChangeType): void {
  for (const change of changes) {
    for (const accountId of new Set([change.before?.accountId, change.after.accountId])) {
      if (accountId) post(book, accountId, change, changeType)
    }
  }
}

function movementOn(accountId: number, bill: Bill | undefined): Cents {
  return bill?.effect === 'counted' && bill.accountId === accountId ? bill.movement : 0
}

const moveAccount = perDatabase((db) =>
  db
    .update(accounts)
    .set({
      balance: sql`${accounts.balance} + ${sql.placeholder('amount')}`,
      inflow: sql`${accounts.inflow} + ${sql.placeholder('inflow')}`,
      initialBalance: sql`${accounts.initialBalance} + ${sql.placeholder('initial')}`,
    })
    .where(eq(accounts.id, sql.placeholder('accountId')))
    .returning({ balance: accounts.balance, inflow: accounts.inflow })
    .prepare(),
)

function post(book: Book, accountId: number, { before, after }: BillChange, changeType: ChangeType): void {
  const reversed = movementOn(accountId, before)
  const applied = movementOn(accountId, after)
  const amount = applied - reversed
  if (amount === 0) return

  const { balance, inflow } = moveAccount(book.db).get({
    accountId,
    amount,
    inflow: Math.max(applied, 0) - Math.max(reversed, 0),
    initial: after.flowType === M_FLOW_TYPE.BalanceInit ? amount : 0,
  })
  const total = cashTotals(book)
  refuseInexact(balance, inflow, inflow - balance, total.balance, total.inflow, total.outflow)
  book.db
    .insert(postings)
    .values({
      bookId: book.id,
      accountId,
      billId: after.id,
      flowType: after.flowType,
      category: after.category,
      changeType,
      amount,
      balance,
      totalBalance: total.balance,
      createdAt: now(),
    })
    .run()
}
