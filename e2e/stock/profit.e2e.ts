import { firstRow } from '../support/database.ts'
import { expect, test } from '../support/index.ts'

test('a sale’s cost, a new expenditure and an edited commission reach its sheet, and the check locks what was on screen', async ({
  app,
  server,
}) => {
  const shot = (name: string) => app.browser.screenshot({ path: `/tmp/shots/lead/p/${name}.png` })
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
  await shot('a')
  await app.submit('保存信息')
  await expect(app.text('437.34')).toBeVisible()

  await app.tap('其它支出明细管理')
  await app.tap('新增支出')
  await app.isOn('addSpendBill')
  await app.fill('金额:', '37.34')
  await app.pick('支付账户', '现金')
  await app.pick('支出科目', '差旅费')
  await app.submit('保存账单', '添加账单成功')
  await expect(app.text('37.34')).toBeVisible()
  await app.browser.goBack()
  await expect(app.text('400.00')).toBeVisible()

  await app.tap('销售提成明细管理')
  await app.fill('提成比例:', '5')
  await shot('b')
  await app.tap('核对')
  await app.answer()
  await app.says('核对成功')
  await app.skip()
  await expect(app.text('348.13')).toBeVisible()
  await app.tap('销售提成明细管理')
  await app.settle()
  await expect(app.text('保存信息')).toBeHidden()
})
