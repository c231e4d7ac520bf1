import { expect, test } from 'vitest'
import { faultOf } from './import-rule.js'

test.each([
  ['app/features/stock/orders/OrderForm.vue', 'app/features/finance/bill-entry/bill-form', false],
  ['app/features/assets/cards/routes.ts', 'app/features/finance/accounts/pages/AccountList.vue', false],
  ['server/features/office/approvals/actions.ts', 'server/features/finance/invoices/tables', false],
  ['server/features/finance/invoices/actions.ts', 'server/features/finance/accounts/tables', false],
  ['app/ui/form/use-annexes.ts', 'app/features/finance/bill-entry', false],
  ['server/engines/stock/book.ts', 'server/features/finance/accounts', false],
  ['app/features/stock/orders/OrderForm.vue', 'app/features/finance/bill-entry', true],
  ['server/features/stock/orders/actions/save.ts', 'server/features/stock/orders/tables', true],
])('%s may import %s: %s', (from, to, allowed) => {
  expect(faultOf(from, to, false) === undefined).toBe(allowed)
})
