/*
 * Follows the profit of a sale from its cost to a checked commission, then tries checks that have
 * to be refused. The first test keeps one running figure, so its steps depend on their order:
 * 437.34, then 500.00, then 448.13. The second uses an order that is not concluded and saves
 * through the service in place of a colleague.
 */
import { StockServiceUrl } from '@/domain/services'
import { firstRow } from '../support/database.ts'
import { expect, test } from '../support/index.ts'

test('a sale’s cost, a new income and an edited commission reach its sheet, and the check locks what was on screen', async ({
  app,
  server,
}) => {
  await app.signIn()
  // Two cookers at 459.00 and 13%.
  const sale = firstRow<{ id: number }>(server, 'select id from orders where total = 103734')
  await app.open('erpSalesProfitsManage', { order_id: sale.id, order_no: 'A-1' })

  await app.tap('采购成本明细管理')
  await app.fill('恒温煮茶器采购价', '300')
  await app.tap('关联采购单')
  await app.isOn('selectCompletePurchaseOrder')
  await app.tap('永康恒温电器厂')
  await expect(app.text('共 1 条')).toBeVisible()
  await app.submit('保存信息')
  // Two cookers at 300.00 cost 600.00, and 1037.34 - 600.00 = 437.34.
  await expect(app.text('437.34')).toBeVisible()

  await app.tap('其它收入明细管理')
  await app.tap('新增收入')
  await app.isOn('addIncomeBill')
  await app.fill('金额:', '62.66')
  await app.pick('支付账户', '现金')
  await app.pick('收入科目', '利息收入')
  await app.submit('保存账单', '添加账单成功')
  await expect(app.text('62.66')).toBeVisible()
  await app.goBack()
  await expect(app.text('500.00')).toBeVisible()

  await app.tap('销售提成明细管理')
  await app.fill('提成金额:', '40')
  // The rate is emptied key by key, up to four characters, and the typed amount of 40 has to
  // survive that.
  for (const key of ['End', ...Array<string>(4).fill('Backspace')]) await app.top.getByLabel('提成比例:').press(key)
  await expect(app.top.getByPlaceholder('提成金额')).toHaveValue('40')
  await app.fill('提成比例:', '5')
  await app.tap('核对')
  await app.answer()
  await app.says('核对成功')
  await app.skip()
  // 5% of the order total 1037.34 is 51.87, and 500.00 - 51.87 = 448.13. Taken from the profit
  // instead, the commission would be 25.00.
  await expect(app.text('448.13')).toBeVisible()
  await app.tap('销售提成明细管理')
  await expect(app.text('保存信息')).toBeHidden()
})

test('a refused check leaves its form able to save, and none locks what a colleague wrote since', async ({
  app,
  server,
}) => {
  const { ok } = await app.signIn()
  const intent = firstRow<{ id: number }>(server, "select id from orders where type = 'sale' and state = 1")
  const line = firstRow<{ sale_employee_id: number; category_id: number }>(
    server,
    "select e.id sale_employee_id, c.id category_id from employees e, categories c where c.kind = 'expendituretype'",
  )
  const saveAmount = (commission_amount: number) =>
    ok(StockServiceUrl, {
      action: 'SaveSalesCommission',
      salesId: intent.id,
      employee_list: JSON.stringify([{ ...line, commission_amount }]),
    })
  const checkEdited = async (amount: string, refusal: string) => {
    await app.open('erpOrderCommissionEditor', { order_id: intent.id })
    await app.fill('提成金额:', amount)
    await app.tap('核对')
    await app.answer()
    await app.says(refusal)
  }
  await saveAmount(10)
  await checkEdited('11', '该订单尚未成交，不能核对提成')
  // The refusal must not leave the form locked: another amount can still be typed and saved.
  await app.fill('提成金额:', '12')
  await app.submit('保存信息')

  await app.browser.route('**/StockService.ashx', async (route) => {
    // The other amount is saved after the page has sent its check and before the server receives
    // it. The save has a different action, so it cannot set off this branch again.
    if (route.request().postDataJSON().action === 'CheckSalesCommission') await saveAmount(77)
    await route.continue()
  })
  // The order is still not concluded, yet this time the message is about the change, so that is
  // reported first.
  await checkEdited('13', '该记录已被修改，请重新打开后再编辑')
})
