/** The overview of a period, and the four summaries that split its figures. */
import { keysOf, recordOf } from '@/domain/records'
import type { Dimension, Overview, Summary } from '@/protocol/reports/finance-reports'
import { countRows } from '@/server/db/search'
import { bills } from '@/server/db/tables/bills'
import type { Caller } from '@/server/engines/access'
import { figureFormat } from '@/server/engines/figures'
import type { Criteria } from './criteria'
import { debtsBeyondTrades, FEE_KINDS, FEES, openDebts, SIDES, traded, type Side } from './measures'
import { namesOf, subjectPathsOf, type Owner } from './names'
import { measuredBills, sumsBy, totalOf, type Measure } from './sums'
import { tally } from './tally'

export function overviewOf(caller: Caller, criteria: Criteria): Overview {
  const { book } = caller
  const figure = figureFormat(book)
  const total = (measure: Measure) => totalOf(caller, measure, criteria)
  const fees = tally(sumsBy(caller, FEES, criteria, ['flowType']), ({ flowType }) => flowType)
  const feeOf = (field: keyof typeof FEE_KINDS) => fees.rows.find(({ key }) => key === FEE_KINDS[field].flowType)

  const income = total(traded(book, SIDES.income))
  const expenditure = total(traded(book, SIDES.expenditure)) + fees.total
  const receivable = total(openDebts(SIDES.income))
  const payable = total(openDebts(SIDES.expenditure))
  const beyondTrades = total(debtsBeyondTrades(book, SIDES.income)) - total(debtsBeyondTrades(book, SIDES.expenditure))
  return {
    bill_income: figure(income),
    bill_expenditure: figure(expenditure),
    bill_balance: figure(income - expenditure),
    receivable: figure(receivable),
    payable: figure(payable),
    payment_balance: figure(receivable - payable),
    total_balance: figure(income - expenditure + beyondTrades),
    fee: { total: figure(fees.total), ...recordOf(keysOf(FEE_KINDS), (field) => figure(feeOf(field)?.cents ?? 0)) },
  }
}

const DIMENSIONS: Record<Dimension, Owner | 'subSubjectId'> = {
  1: 'subjectId',
  2: 'subSubjectId',
  3: 'handlerId',
  4: 'counterpartyId',
  5: 'projectId',
}

function summaryOf(caller: Caller, measures: Measure[], criteria: Criteria, dimension: Dimension): Summary {
  const { book } = caller
  const figure = figureFormat(book)
  const column = DIMENSIONS[dimension]
  // A bill without a second-level subject stands under its first.
  const isByPath = column === 'subSubjectId'
  const parts = measures.flatMap((measure) =>
    sumsBy(caller, measure, criteria, isByPath ? ['subjectId', column] : [column]),
  )
  const { total, rows } = tally(parts, (part) => (isByPath ? (part[column] ?? part.subjectId) : part[column]))
  const nameOf = isByPath ? subjectPathsOf(book) : namesOf(book, column)
  return {
    total_amount: figure(total),
    list: rows.map(({ key, cents }) => ({ name: nameOf(key), amount: figure(cents) })),
  }
}

export function earningsSummary(caller: Caller, side: Side, criteria: Criteria, by: Dimension, withDebts: boolean) {
  const { book } = caller
  const measures = [traded(book, side), ...(withDebts ? [debtsBeyondTrades(book, side)] : [])]
  const fee = totalOf(caller, { ...FEES, flowTypes: [side.flowType] }, criteria)
  return { summary: summaryOf(caller, measures, criteria, by), fee: figureFormat(book)(fee) }
}

export function debtSummary(caller: Caller, side: Side, criteria: Criteria, by: Dimension) {
  const debts = openDebts(side)
  return {
    ...summaryOf(caller, [debts], criteria, by),
    total_count: countRows(caller.book, bills, measuredBills(caller, debts, criteria)),
  }
}
