/** The copy of a line that its editor works on, in which discount and rate follow each other. */
import { shallowReactive } from 'vue'
import { discountFromRate, rateFromDiscount } from '@/domain/order-arithmetic'
import { pricedOf, type OrderLine } from './order-line'

type Terms = Partial<
  Pick<OrderLine, 'price' | 'num' | 'discount_rate' | 'tax_rate' | 'unit' | 'unit_id' | 'allow_decimal'>
>

/** On a return, a rate of 0 takes the whole amount off, and a line without a rate is shown none. */
export function createLineDraft<Line extends OrderLine>(line: Line, { isReturn = false } = {}) {
  const draft: Line = shallowReactive({ ...line, discount_rate: line.discount_rate || (isReturn ? '' : '100') })

  function change(terms: Terms) {
    Object.assign(draft, terms)
    const discount = discountFromRate(pricedOf(draft), draft.discount_rate, { allowsZero: isReturn })
    draft.discount_amount = discount ?? draft.discount_amount
  }

  function setDiscount(amount: string) {
    draft.discount_amount = amount
    draft.discount_rate = rateFromDiscount(pricedOf(draft)) ?? draft.discount_rate
  }

  return { draft, change, setDiscount }
}
