/** The totals of the bill list, over the whole selection. */
import { and, count, eq, gt, inArray, isNotNull, type SQL } from 'drizzle-orm'
import { DATA_TYPE, PETTY_CASH_CATEGORY } from '@/domain/bills'
import { M_FLOW_TYPE } from '@/domain/codes'
import { fromCents, type Cents } from '@/domain/money'
import type { BillFilter, BillTotals } from '@/protocol/bill-list'
import { inBook, type Book, type Condition } from '@/server/db/book'
import { countRows } from '@/server/db/search'
import { sumOf } from '@/server/db/sums'
import { billCounts, bills } from '@/server/db/tables/bills'
import { todaysRate, worthOf } from '@/server/db/worth'
import { cashTotals } from '@/server/engines/ledger'
import type { Selection } from './filter'
import { kindsOf, modeOf } from './modes'

const counted = eq(bills.effect, 'counted')
const countedItem = and(isNotNull(bills.itemKind), counted)

/** The petty cash drawn is shown beside what has and has not come back, and must be their sum. */
export function totalledIn({ flow_type, category_ids }: BillFilter): Condition {
  const isOfIssues = category_ids.length === 1 && category_ids[0] === PETTY_CASH_CATEGORY.Issue
  return flow_type === M_FLOW_TYPE.PettyCash && isOfIssues ? counted : undefined
}

export function totalsOf(book: Book, { where, share, isOfOneAccount }: Omit<Selection, 'isNarrowed'>): BillTotals {
  const booked = isOfOneAccount ? sumOf : worthOf
  const rate = todaysRate(book, bills.currencyId)
  const moved = (only?: SQL) => (isOfOneAccount ? sumOf(bills.movement, only) : worthOf(bills.movement, only, rate))
  const [sums] = book.db
    .select({
      rows: count(),
      amount: booked(share ?? bills.amount),
      fee: booked(bills.fee),
      inflow: moved(and(gt(bills.movement, 0), counted)),
      net: moved(counted),
      owed: booked(bills.amount, countedItem),
      open: booked(bills.balance, countedItem),
      writtenOff: booked(bills.writtenOff, countedItem),
    })
    .from(bills)
    .where(where)
    .all()
  const { rows = 0, amount, fee, inflow = 0, net = 0, owed = 0, open = 0, writtenOff = 0 } = sums ?? {}
  const settled = fromCents(owed - open - writtenOff)
  return {
    RecordCount: rows,
    TotalAmount: fromCents(amount),
    TotalChargeAmount: fromCents(fee),
    ...flowTotals(inflow, net),
    TotalAmountBalance: fromCents(open),
    total_final_balance: fromCents(open),
    total_torepaid_amount: fromCents(open),
    total_received_amount: settled,
    total_paid_amount: settled,
    total_repayment_amount: settled,
    total_bad_amount: fromCents(writtenOff),
  }
}

function flowTotals(inflow: Cents, net: Cents) {
  return { in_amount: fromCents(inflow), out_amount: fromCents(inflow - net), balance: fromCents(net) }
}

/** Only what callers read from a first page, and from running totals where it can be: the page must be quick. */
export function firstPageTotals(book: Book, filter: BillFilter, selection: Selection): Partial<BillTotals> {
  const { where, isNarrowed } = selection
  const mode = modeOf(filter)
  if (mode === 'account' && !isNarrowed) {
    const { inflow, balance } = cashTotals(book, filter.paytype_id ?? undefined)
    return flowTotals(inflow, balance)
  }
  const isCapital = filter.flow_type === M_FLOW_TYPE.Investment || filter.flow_type === M_FLOW_TYPE.Bonus
  const isRefunds = filter.data_type === DATA_TYPE.Refunds
  if (mode === 'account' || filter.overdue || isCapital || isRefunds) return totalsOf(book, selection)
  if (mode !== 'kind') return {}
  if (isNarrowed) return { RecordCount: countRows(book, bills, where) }

  const running = book.db
    .select({ rows: sumOf(billCounts.count) })
    .from(billCounts)
    .where(inBook(book, billCounts, inArray(billCounts.flowType, kindsOf(filter))))
  return { RecordCount: running.get()?.rows ?? 0 }
}
