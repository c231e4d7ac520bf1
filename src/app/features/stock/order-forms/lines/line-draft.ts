/** The copy of a line that its editor works on, in which discount and rate follow each other. */
import { shallowReactive } from 'vue'
import { discountFromRate, paidShare, rateFromDiscount } from '@/domain/order-arithmetic'
import { pricedOf, type OrderLine } from './order-line'

type Terms = Partial<Pick<OrderLine, 'price' | 'num' | 'tax_rate' | 'unit' | 'unit_id' | 'allow_decimal'>>

/** On a return, a rate of 0 takes the whole amount off, and a line without a rate is shown none. */
export function createLineDraft<Line extends OrderLine>(line: Line, { isReturn = false } = {}) {
  const draft: Line = shallowReactive({ ...line, discount_rate: line.discount_rate || (isReturn ? '' : '100') })

  function followDiscount() {
    draft.discount_rate = rateFromDiscount(pricedOf(draft)) ?? draft.discount_rate
  }

  /** The discount keeps its share of the line, so a gift stays one. */
  function change(terms: Terms) {
    Object.assign(draft, terms)
    if (draft.paid_share === undefined) return followDiscount()
    const discount = discountFromRate(pricedOf(draft), draft.paid_share, { allowsZero: true })
    draft.discount_amount = discount ?? draft.discount_amount
  }

  function setRate(rate: string) {
    draft.discount_rate = rate
    const discount = discountFromRate(pricedOf(draft), rate, { allowsZero: isReturn })
    if (discount === undefined) return
    draft.paid_share = rate
    draft.discount_amount = discount
  }

  function setDiscount(amount: string) {
    draft.discount_amount = amount
    draft.paid_share = paidShare(pricedOf(draft))
    followDiscount()
  }

  return { draft, change, setRate, setDiscount }
}
