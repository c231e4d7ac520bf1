import { decimal } from '@/domain/money'
import { quantityText, type QuantityText } from '@/domain/quantity'

export type Step = 1 | -1

/** The dialog in which a quantity is typed. */
export interface QuantityPrompt {
  title: string
  placeholder: string
  /** A line under the title. */
  note?: string
  /** Why the entry cannot be taken. */
  problem(entry: QuantityText): string | undefined
}

export function atLeast(least: number, quantity: QuantityText): QuantityText {
  return quantityText(decimal(quantity).lt(least) ? least : quantity)
}

export function stepped(quantity: QuantityText, by: Step, least: number): QuantityText {
  return atLeast(least, quantityText(decimal(quantity).plus(by)))
}
