/**
 * Allocating: deciding how much of a total each open item takes. An item never takes more than its
 * open balance or less than nothing, and one whose balance is not above zero takes no part.
 */
import { decimal, fromCents, parseDecimal, toCents, type Cents, type Money, type Numeric } from './money'

/** An open item's balance and what has been entered for it so far. */
export interface AllocationLine {
  /** Left out where all items are in the same one. */
  currency?: number
  balance: Numeric
  entry: string
}

type LineFault = { kind: 'negative' | 'overBalance'; position: number }

/** A number on its way to two decimals: "12.", "0.0" and "." are all worth keeping. */
const PARTIAL_AMOUNT = /^\d*\.?\d{0,2}$/

const within = (amount: Cents, cap: Cents) => Math.max(Math.min(amount, cap), 0)
const entryOf = (amount: Cents) => decimal(fromCents(amount)).toFixed()
const sumOf = (lines: readonly AllocationLine[]) => lines.reduce((sum, line) => sum + toCents(line.entry), 0)

export function smallestOf(first: Numeric, ...others: Numeric[]): Money {
  return fromCents(Math.min(toCents(first), ...others.map(toCents)))
}

/** An entry as it is typed. It is rewritten only when it is no amount or passes the cap. */
export function limitEntry(text: string, cap: Numeric): string {
  const fits = PARTIAL_AMOUNT.test(text) && !parseDecimal(text)?.gt(decimal(cap))
  return fits ? text : entryOf(within(toCents(text), toCents(cap)))
}

/** Fills the items in the order given, oldest first. What they cannot take is dropped. */
export function spreadTotal(total: Numeric, balances: readonly Numeric[]): string[] {
  let rest = toCents(total)
  return balances.map((balance) => {
    const share = within(rest, toCents(balance))
    rest -= share
    return entryOf(share)
  })
}

/** The most that one line can take while the others keep what they have. */
export function fullShare(line: AllocationLine, lines: readonly AllocationLine[], limit: Numeric): string {
  const others = sumOf(lines.filter((other) => other !== line))
  return entryOf(within(toCents(limit) - others, toCents(line.balance)))
}

export function isAllocated(line: AllocationLine): boolean {
  return toCents(line.entry) > 0
}

export function allocatedTotal(lines: readonly AllocationLine[]): Money {
  return fromCents(sumOf(lines))
}

/** There is no rate between items, so one allocation takes from one currency alone. */
export function mixesCurrencies(lines: readonly AllocationLine[]): boolean {
  return new Set(lines.filter(isAllocated).map(({ currency }) => currency)).size > 1
}

/** Typing cannot produce a fault, but an earlier allocation restored onto changed balances can. */
export function findLineFault(lines: readonly AllocationLine[]): LineFault | undefined {
  for (const [index, line] of lines.entries()) {
    const amount = toCents(line.entry)
    if (amount < 0) return { kind: 'negative', position: index + 1 }
    if (amount > Math.max(toCents(line.balance), 0)) return { kind: 'overBalance', position: index + 1 }
  }
  return undefined
}

/** The items' balances as the page shows them, by which the back end notices an entry that is made twice. */
export function shownBalances(items: readonly { id: number; amount_balance?: Money }[]): string {
  const shown = items.flatMap(({ id, amount_balance: balance }) => (balance === undefined ? [] : { id, balance }))
  return JSON.stringify(shown)
}

/**
 * Whether an item's balance has fallen, since it was shown, by exactly the amount that is to be taken from it: then
 * this is probably the same entry made twice. If it fell by another amount, the entry is accepted.
 */
export function isTakenAlready(
  shown: readonly { id: number; balance: Cents }[] | null,
  item: { id: number; left: Cents; taken: Cents | undefined },
): boolean {
  return shown?.some(({ id, balance }) => id === item.id && balance - item.left === item.taken) ?? false
}

/** An allocation as requests carry it: two comma-joined lists in the same order. */
export function formatCancellationData(items: readonly { id: number | string; select_amount: Numeric }[] = []) {
  return {
    cancellation_ids: items.map((item) => item.id).join(','),
    cancellation_amount: items.map((item) => entryOf(toCents(item.select_amount))).join(','),
  }
}
