/**
 * A bill is in the currency of its account. Without one it follows the items that it settles, and else its family.
 * Debts have no currency: a payment from any account settles them figure for figure.
 */
import { and, eq, isNotNull } from 'drizzle-orm'
import { M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import { PAR_RATE, toStoredRate } from '@/domain/exchange'
import { BASE_CURRENCY } from '@/domain/master-data'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import { bills, type Bill } from '@/server/db/tables/bills'
import { accounts, currencies } from '@/server/db/tables/master-data'
import { allocations } from '@/server/db/tables/open-items'
import { familyOf } from './family'

type Denomination = Pick<Bill, 'currencyId' | 'rate'>

const NONE: Denomination = { currencyId: null, rate: PAR_RATE }
const DEBTS: FlowType[] = [M_FLOW_TYPE.Receivable, M_FLOW_TYPE.Payable, M_FLOW_TYPE.Declare]

const currencyOf = ({ currencyId }: Denomination) => currencyId ?? BASE_CURRENCY.id

export function denominateFamily(book: Book, headId: number): void {
  const family = familyOf(book, headId).filter(({ deletedAt }) => deletedAt === null)
  const own = family.map((bill) => ownDenomination(book, bill, family))
  const shared = own.find((each) => each !== undefined) ?? NONE
  for (const [index, bill] of family.entries()) {
    const denomination = bill.isOnAccount || DEBTS.includes(bill.flowType) ? NONE : (own[index] ?? shared)
    if (denomination.currencyId === bill.currencyId && denomination.rate === bill.rate) continue
    if (currencyOf(denomination) !== currencyOf(bill) && isSettled(book, bill))
      refuse('该账单已有核销记录，不能更换币种')
    book.db.update(bills).set(denomination).where(eq(bills.id, bill.id)).run()
  }
}

function ownDenomination(book: Book, bill: Bill, family: readonly Bill[]): Denomination | undefined {
  const ofItems = book.db
    .select({ currencyId: bills.currencyId, rate: bills.rate })
    .from(allocations)
    .innerJoin(bills, eq(bills.id, allocations.itemId))
    .where(and(eq(allocations.billId, bill.id), isNotNull(bills.currencyId)))
    .all()
  const own = bill.accountId === null ? ofItems[0] : ofAccount(book, bill.accountId, family)
  if (ofItems.some(({ currencyId }) => currencyId !== own?.currencyId)) refuse('不同币种的账单不能相互核销')
  return own
}

/** An edit keeps the rate at which the family was booked in this currency. */
function ofAccount(book: Book, accountId: number, family: readonly Bill[]): Denomination | undefined {
  const currency = book.db
    .select({ id: currencies.id, rate: currencies.exchangeRate })
    .from(accounts)
    .innerJoin(currencies, and(eq(currencies.bookId, accounts.bookId), eq(currencies.id, accounts.currencyId)))
    .where(eq(accounts.id, accountId))
    .get()
  const booked = family.find(({ currencyId }) => currencyId === currency?.id)
  return currency && { currencyId: currency.id, rate: booked?.rate ?? toStoredRate(currency.rate) }
}

function isSettled(book: Book, item: Bill): boolean {
  return book.db.select().from(allocations).where(eq(allocations.itemId, item.id)).get() !== undefined
}
