import { and, eq, sql, type SQL } from 'drizzle-orm'
import { M_FLOW_TYPE } from '@/domain/codes'
import { exchange } from '@/domain/exchange'
import { fromCents, toCents, type Cents } from '@/domain/money'
import { inBook, type Book } from '@/server/db/book'
import { bills } from '@/server/db/tables/bills'
import { postings } from '@/server/db/tables/ledger'
import { accounts, currencies } from '@/server/db/tables/master-data'

/** After bills have been cleared with their postings: works every balance out afresh from those that stay. */
export function restateAccounts(book: Book): void {
  const moved = (only?: SQL) => {
    const counted = and(eq(bills.accountId, accounts.id), eq(bills.effect, 'counted'), only)
    return sql`(select coalesce(sum(${bills.movement}), 0) from ${bills} where ${counted})`
  }
  book.db
    .update(accounts)
    .set({
      balance: moved(),
      inflow: moved(sql`${bills.movement} > 0`),
      initialBalance: moved(eq(bills.flowType, M_FLOW_TYPE.BalanceInit)),
    })
    .where(inBook(book, accounts))
    .run()
  restatePostings(book)
}

/** The whole book's running balance is converted at today's rates, the only ones known. */
function restatePostings(book: Book): void {
  const { id, accountId, amount } = postings
  const history = book.db
    .select({ id, amount, rate: currencies.exchangeRate, balance: sql<Cents>`sum(${amount}) over (partition by ${accountId} order by ${id})` })
    .from(postings)
    .innerJoin(accounts, eq(accounts.id, accountId))
    .innerJoin(currencies, and(eq(currencies.bookId, accounts.bookId), eq(currencies.id, accounts.currencyId)))
    .where(inBook(book, postings))
    .orderBy(id)
    .all()
  const restate = book.db
    .update(postings)
    .set({ balance: sql`${sql.placeholder('balance')}`, totalBalance: sql`${sql.placeholder('total')}` })
    .where(eq(id, sql.placeholder('id')))
    .prepare()

  const byRate = new Map<string, Cents>()
  for (const posting of history) {
    byRate.set(posting.rate, (byRate.get(posting.rate) ?? 0) + posting.amount)
    const total = [...byRate].reduce((sum, [rate, cents]) => sum + toCents(exchange(fromCents(cents), rate)), 0)
    restate.run({ ...posting, total })
  }
}
