import { captionsOf } from '../layouts/order-receipt'
import { orderTable } from '../layouts/order-table'
import { SAMPLE_NAMES, SAMPLE_ORDER } from './samples'

const ORDER = {
  ...SAMPLE_ORDER,
  customer: SAMPLE_ORDER.customer_name,
  customer_name: '张三',
  total_amount: `¥${SAMPLE_ORDER.total_amount}`,
}

/** The preview is shorter than the receipt: it has no margins, cuts long names and rules off only the table. */
export function previewLines(columns: number, content: readonly string[]): string[] {
  const { head, subtotals, amount, blocks } = captionsOf(ORDER, content)
  const { separator, header, rowsOf } = orderTable(columns)
  const table = [
    separator,
    header,
    ...rowsOf({ name: SAMPLE_NAMES.rice, price: '128.50', quantity: '10袋', amount: '1285.00' }, 2),
    ...rowsOf({ name: SAMPLE_NAMES.earphones, price: '899.99', quantity: '2个', amount: '1799.98' }, 1),
    ...rowsOf({ name: SAMPLE_NAMES.other, price: '20', quantity: '3箱', amount: '60.00' }, 1),
    separator,
  ]
  return [...head, ...(content.includes('productList') ? table : []), ...subtotals, ...amount, ...blocks.flat()]
}
