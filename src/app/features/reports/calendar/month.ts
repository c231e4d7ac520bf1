/** The cells of a month, and how the calendar shortens its amounts. Money in is red and money out green. */
import Big from 'big.js'
import dayjs from 'dayjs'
import { formatSum } from '@/app/ui/report/figure'
import { formatDate } from '@/domain/dates'

export const WEEKDAYS = ['日', '一', '二', '三', '四', '五', '六']

export type DisplayType = 'both' | 'balance' | 'income' | 'spend'

export interface Amounts {
  income: Big
  expense: Big
}

const WAN = 10_000

/** Whole weeks from Sunday, as many as the month needs. The days of its neighbours have no date. */
export function gridOf(month: string): { day: number; date?: string }[] {
  const first = dayjs(month)
  const length = Math.ceil((first.day() + first.daysInMonth()) / WEEKDAYS.length) * WEEKDAYS.length
  return Array.from({ length }, (_, at) => {
    const day = first.add(at - first.day(), 'day')
    return { day: day.date(), date: day.isSame(first, 'month') ? formatDate(day) : undefined }
  })
}

/** Two decimals at most. Halves go upward, below zero too, unlike everywhere else. */
function rounded(value: Big): string {
  const raised = value.plus('0.005')
  return String(raised.round(2, raised.lt(0) ? Big.roundUp : Big.roundDown).toNumber() + 0)
}

const inWan = (value: Big) => (value.abs().gte(WAN) ? rounded(value.div(WAN)) : undefined)

export function monthFigure(value: Big | undefined): { figure: string; unit?: string } {
  const figure = value && inWan(value)
  return figure ? { figure, unit: '万' } : { figure: formatSum(value) }
}

function line(value: Big, sign: '+' | '-') {
  const wan = inWan(value)
  const text = `${sign}${wan ? `${wan}万` : rounded(value)}`
  return value.gt(0) ? [{ text, tone: sign === '+' ? 'danger' : 'success' }] : []
}

export function amountLines(amounts: Amounts | undefined, type: DisplayType) {
  if (!amounts) return []
  const { income, expense } = amounts
  if (type === 'balance') return [...line(income.minus(expense), '+'), ...line(expense.minus(income), '-')]
  return [...(type === 'spend' ? [] : line(income, '+')), ...(type === 'income' ? [] : line(expense, '-'))]
}
