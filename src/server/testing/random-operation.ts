/** What a feature adds to the random test of the books: the default export of its random-operations.ts. */
import { fromCents, type Money } from '@/domain/money'
import type { Reply } from '@/protocol/declare'
import type { Bill } from '@/server/db/tables/bills'
import { findBills } from '@/server/engines/bills'
import type { Books } from './books'

/** Gives the reply, which may well be a refusal, or nothing when the books hold nothing to act on. */
export type RandomOperation = (books: Books, dice: Dice) => Promise<Reply> | undefined

export interface RandomOperations {
  /** The codes of the kinds that are given an audit flow in some of the runs. */
  audited?: number[]
  operations: Record<string, RandomOperation>
  /** Checks, at the end of a run, the figures that only this feature keeps. */
  expectWhole?(books: Books): void | Promise<void>
}

export interface Dice {
  /** True once in so many times. */
  oneIn(times: number): boolean
  pick<Choice>(choices: readonly Choice[]): Choice | undefined
  /** Above zero, and at most so many cents. */
  amount(maxCents?: number): Money
  /** Any of the book's bills that fit, deleted ones included. */
  bill(fits?: (bill: Bill) => boolean): Bill | undefined
}

export function diceOf(books: Books, rolls: readonly number[]): Dice {
  let used = 0
  const below = (limit: number) => (rolls[used++ % rolls.length] ?? 0) % limit
  const pick = <Choice>(choices: readonly Choice[]) => choices[below(choices.length)]
  return {
    oneIn: (times) => below(times) === 0,
    pick,
    amount: (maxCents = 100_000) => fromCents(1 + below(Math.max(maxCents, 1))),
    bill: (fits = () => true) => pick(findBills(books.owner.book).filter(fits)),
  }
}
