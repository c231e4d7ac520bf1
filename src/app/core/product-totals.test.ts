import { expect, it } from 'vitest'
import { productTotals } from './product-totals'

it('takes a line’s own total where it has one, and works out the others exactly', () => {
  const products = [{ price: '10', quantity: '2', total_amount: '18.00' }, { price: '0.335', quantity: '3' }, {}]
  expect(productTotals(products)).toEqual({ quantity: '5.00', amount: '19.01' })
})
