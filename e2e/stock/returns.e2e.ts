/*
 * Takes goods back from a sale through the return form and compares the figures shown with those
 * stored. The first test uses a sale from the demo data and edits its return up to the limit. The
 * second builds its own sale through the service, because it needs a known carriage and text
 * total, and then returns from it twice.
 */
import { today } from '@/domain/dates'
import { StockServiceUrl } from '@/domain/services'
import { firstRow } from '../support/database.ts'
import { expect, firstOf, test } from '../support/index.ts'

test('part of a sale comes back, is stored as shown, and can be edited up to what is left', async ({ app, server }) => {
  await app.signIn()
  // Two cookers at 459.00 and 13%.
  await app.open('selectCompleteSalesOrder')
  await app.tap('1037.34')
  await app.isOn('addRefundSalesOrder')
  await app.tap('保存退货单')
  await app.says('请输入退货数量')
  await app.tap('增加退货数量')
  await expect(app.text('合计金额: 518.67')).toBeVisible()
  await app.tap('恒温煮茶器')
  await app.fill('备注:', '外壳划伤')
  await app.tap('保存')
  await app.submit('保存并财务处理')
  await app.isOn('editorSalesOrderFinance')

  // The return was saved last, so the highest id finds it and not the sale. Totals are stored in
  // cents: 518.67 is 51867.
  const stored = () => firstRow<{ id: number; total: number }>(server, 'select id, total from orders order by id desc')
  expect(stored().total).toBe(51867)
  await app.open('addRefundSalesOrder', { id: stored().id })
  // The piece in this return does not count against it while it is edited, so both pieces sold are
  // still available.
  await expect(app.text('可退数量: 2')).toBeVisible()
  await expect(app.text('备注: 外壳划伤')).toBeVisible()
  await app.tap('退货数量')
  await app.fill('请输入退货数量', '3')
  await app.tap('保存')
  await app.says('退货数量不能大于可退数量')
  await app.fill('请输入退货数量', '2')
  await app.tap('保存')
  // The plus button has a limit of its own, with another message than the typed quantity. At 2 of
  // 2 it goes no further.
  await app.tap('增加退货数量')
  await app.says('退货数量不能大于原单数量')
  await app.submit('保存退货单')
  expect(stored().total).toBe(103734)
})

test('a return starts with no more than is left to refund, and its discount follows the quantity', async ({
  app,
  server,
}) => {
  const api = await app.signIn()
  // The aliases match the field names of a product line, so the row can be spread into
  // product_data unchanged.
  const goods = firstRow<object>(
    server,
    `select products.id product_id, units.name unit from products join units on units.id = unit_id where type = '5'`,
  )
  const head = { op_type: 1, payee_id: firstRow<{ id: number }>(server, 'select id from counterparties').id } as const
  const terms = { order_mode: 2, total_amount_text: 480, carriage: 15 } as const
  const product_data = JSON.stringify([{ ...goods, quantity: 10, sale_price: 50 }])
  const { salesId } = await api.ok(StockServiceUrl, {
    action: 'SaveSales',
    ...head,
    ...terms,
    date: today(),
    product_data,
  })
  const subject = { paytype_id: await firstOf(api, 'paytype'), category_id: await firstOf(api, 'incometype') }
  const payment = { payment_type: 2, bill_date: today(), ...subject } as const
  await api.ok(StockServiceUrl, { action: 'SalesPayment', salesId, ...payment })

  await app.open('addRefundSalesOrder', { source_order_id: salesId })
  await expect(app.top.getByPlaceholder('运费金额')).toHaveValue('15.00')
  await app.tap('增加退货数量')
  await app.tap('增加退货数量')
  await app.tap(app.text('50.00 * 2'))
  await app.fill('折扣:', '90')
  await app.tap('保存')
  await app.tap('减少退货数量')
  // One piece at 50.00 with 90% charged is 45.00, and the carriage of 15.00 makes 60.00. Had the
  // discount stayed at the 10.00 for two pieces, this would be 55.00.
  await expect(app.text('合计金额: 60.00')).toBeVisible()
  await app.tap('保存退货单')
  await app.says('请输入文本订单总额')
  await app.fill('文本订单总额', '60')
  await app.submit('保存退货单')

  await app.open('addRefundSalesOrder', { source_order_id: salesId })
  // The first return gave back the whole carriage of 15.00, so the next one starts with none.
  await expect(app.top.getByPlaceholder('运费金额')).toHaveValue('')
})
