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
  await app.fill('提成比例:', '5')
  await app.tap('核对')
  await app.answer()
  await app.says('核对成功')
  await app.skip()
  await expect(app.text('448.13')).toBeVisible()
  await app.tap('销售提成明细管理')
  await expect(app.text('保存信息')).toBeHidden()
})
