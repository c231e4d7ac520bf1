/*
 * Settles sales on the finance form and checks what is booked and what remains open. The first
 * test prepares a customer, an advance and a sale through the service, then splits 1000.00 over a
 * deduction, two accounts and a debt. The amounts build on each other, so changing one changes the
 * later messages and the booked figures. The second settles an order from a page opened on top of
 * the form and returns to it.
 */
import { CustomerServiceUrl, FinanceServiceUrl, StockServiceUrl } from '@/domain/services'
import { today } from '@/domain/dates'
import { firstRow } from '../support/database.ts'
import { expect, holdBack, test } from '../support/index.ts'

test('a sale is settled by a deduction, two accounts and a debt, each capped as it is typed', async ({
  app,
  page,
  server,
}) => {
  const api = await app.signIn()
  const idOf = (table: string, name: string) =>
    firstRow<{ id: number }>(server, `select id from ${table} where name = '${name}'`).id
  const customer = { customer_name: '结算客户', customer_type: idOf('categories', '客户') }
  // A new customer has no other advances, so the balance to deduct from is exactly the 300 booked
  // next.
  const { customerId: payee_id } = await api.ok(CustomerServiceUrl, { action: 'SaveCustomer', ...customer })
  const advance = { add_type: 'pre_receive', amount: 300, paytype_id: idOf('accounts', '现金') } as const
  await api.ok(FinanceServiceUrl, { action: 'SavePreReceivable', ...advance, payee_id, date: today() })
  const goods = firstRow<object>(
    server,
    `select products.id product_id, units.name unit from products join units on units.id = unit_id where type = '5'`,
  )
  const product_data = JSON.stringify([{ ...goods, quantity: 10, sale_price: 100 }])
  const { salesId } = await api.ok(StockServiceUrl, {
    action: 'SaveSales',
    op_type: 1,
    payee_id,
    date: today(),
    product_data,
  })

  await app.open('editorSalesOrderFinance', { order_id: salesId })
  await app.fill('预收货款:', '500')
  await app.says('抵扣金额不能大于预收货款余额')
  await app.fill('预收货款:', '200')

  // After a change of the order the form fetches the balances again. If that fails, the typed deduction stays.
  const refused = { ReturnValue: 'false', ReturnMessage: '' }
  // Just the balance request is refused. Other calls fall back to their normal handling, so the
  // remark can still be saved meanwhile.
  await page.route('**/FinanceService.ashx', (route) =>
    route.request().postDataJSON().action === 'GetCustomerList' ? route.fulfill({ json: refused }) : route.fallback(),
  )
  await app.tap('查看订单')
  await app.operate('更新备注')
  await app.submit('保存提交')
  await app.goBack()
  await page.unroute('**/FinanceService.ashx')
  await app.tap('全部')
  // The deduction of 200.00 is still there, and "全部" takes the remaining 800.00 of 1000.00.
  await expect(app.text('抵扣预收货款200.00，本次实收800.00')).toBeVisible()
  await app.tap('手续费')

  // On a slow line it is tapped for twice.
  const { held } = await holdBack(page, '**/assets/SplitPage-*.js')
  // The first tap asks for the page's script, which is held back. The second comes while it is
  // still on its way, and the split page must open normally after the release.
  await app.text('多账户收款').click()
  const splitPage = await held
  await page.getByText('多账户收款').click()
  await splitPage.continue()
  await app.isOn('erpOrderFinanceAccount')
  await app.pick('请选择支付账户', '工商银行')
  await app.fill('账单金额', '300')
  await app.tap('手续费')
  await app.fill('手续费金额', '2')
  await app.tap('新增一行')
  await app.pick('请选择支付账户', '现金')
  await app.fill('账单金额', '600')
  await app.tap('保存')
  // 300.00 and 600.00 are 900.00, above the 800.00 that the deduction leaves. With 100.00 in the
  // second row it is 400.00, and another 400.00 stays as debt.
  await app.says('多账户收款总额(900.00)不能大于剩余可收金额(800.00)')
  await app.fill('账单金额', '100')
  await app.tap('保存')
  await expect(app.text('抵扣预收货款200.00，本次实收400.00，应收金额400.00')).toBeVisible()
  await app.pick('收入分类', '利息收入')
  await app.pick('经手人', '沈静')
  await app.submit('保存')

  const booked = `select group_concat(amount || '/' || fee) figures from bills where counterparty_id = ${payee_id} and settlement_id`
  // Amount and fee are in cents: 300.00 with a fee of 2.00, 100.00 in cash, 400.00 of debt, and
  // 200.00 twice for the deduction. The advance of 300.00 without a fee is not among them.
  expect(firstRow(server, booked)).toEqual({ figures: '30000/200,10000/0,40000/0,20000/0,20000/0' })
})

test('what is settled under "查看订单" is no longer offered on the way back', async ({ app, server }) => {
  await app.signIn()
  const sale = firstRow<{ id: number }>(server, `select id from orders where type = 'sale' and total = 34000`)
  await app.open('editorSalesOrderFinance', { order_id: sale.id })
  await app.tap('查看订单')
  await app.operate('财务处理')
  await app.tap('部分收款')
  await app.fill('本次实收:', '0')
  await app.fill('应收金额:', '40')
  await app.submit('保存')
  await app.isOn('erpSaleOrderDetail')
  await app.goBack()
  // Nothing was received, but 40.00 of the 340.00 is now booked as receivable. The form underneath
  // has to notice this and offer 300.00.
  await expect(app.text('¥300.00')).toBeVisible()
})
