/*
 * Drives the order pages in the browser: approving a settlement, undoing a deal, remarks, returns,
 * printing and masked prices. Every test signs in before it opens a page. Several orders are found
 * by their total, so the amounts here have to match the demo data. Where a colleague is needed, a
 * service call plays that part while the page stays open.
 */
import { StockServiceUrl } from '@/domain/services'
import { connectPrinter, expect, runSql, test, type App } from '../support/index.ts'

const shows = (app: App, text: string | RegExp) => expect(app.text(text).first()).toBeVisible()
const cards = (app: App) => app.shown('.order-card')

/**
 * The total has to occur on a single card, because a click fails when its locator matches several
 * elements.
 */
async function openSale(app: App, total: string) {
  await app.open('erpSalesOrder')
  await cards(app).filter({ hasText: total }).click()
  await app.isOn('erpSaleOrderDetail')
}

test('the owner passes a settlement from the inbox, finds the order concluded, and undoes and deletes it', async ({
  app,
}) => {
  await app.signIn()
  await app.open('toAuditManage')
  await app.shown('.list-card').filter({ hasText: '苏州拙园民宿' }).getByText('查看详情').click()
  await app.isOn('erpSaleOrderDetail')
  await app.operate('审核')
  await shows(app, '本次实收: 848.00，应收: 1000.00')
  await app.fill('审核备注', '同意')
  await app.tap('审核通过')
  await app.says('审核通过')
  await shows(app, '待出库')

  await app.tap('财务明细')
  await app.tap('848.00')
  await app.isOn('billDetail')

  await app.open('erpSalesOrder')
  await app.tap('搜索')
  // 848.00 received and 1000.00 still owed make 1848.00. Equal bounds find the order just when
  // both ends of the range are included.
  await app.fill('起始金额', '1848')
  await app.fill('结束金额', '1848')
  await app.tap('搜索')
  await expect(cards(app)).toHaveCount(1)
  await expect(cards(app)).toContainText('订单状态: 已成交')

  await cards(app).click()
  // The deal is undone first, which turns the order back into an intention; the deletion then
  // starts from that state.
  await app.operate('变更状态')
  await app.answer()
  await app.says('撤销成功')
  await shows(app, '意向订单')
  await app.operate('删除')
  await app.answer()
  await app.says('删除成功')
  await app.skip()
  await app.isOn('erpSalesOrder')
  await expect(cards(app)).toHaveCount(0)
})

test('a remark and its attachment outlast a second save, and the internal remark is never printed', async ({ app }) => {
  await app.signIn()
  const printer = await connectPrinter(app)
  await openSale(app, '1037.34')
  await app.operate('更新备注')
  // The text "0" is a real remark. A form that took it for empty would show a blank field when it
  // is opened again.
  await app.fill('备注(打印时不显示)', '0')
  await app.chooseFile('选择文件', { name: '签收单.txt', mimeType: 'text/plain', buffer: Buffer.from('已签收') })
  await app.submit('保存提交')
  await app.operate('更新备注')
  await expect(app.top.getByLabel('备注(打印时不显示)')).toHaveValue('0')
  await app.fill('备注(打印时不显示)', '底价400')
  await app.submit('保存提交')
  await shows(app, '底价400')
  await shows(app, '签收单.txt')

  await app.operate('打印')
  await app.says('打印完成')
  const printed = JSON.stringify(await printer.receipts())
  // The total has to be on the receipt, or an empty print would pass the check for the hidden
  // remark.
  expect(printed).toContain('1037.34')
  expect(printed).not.toContain('底价')
})

test('a remark that is refused over a colleague’s can be written once it is opened again', async ({ app }) => {
  const api = await app.signIn()
  const { SalesList } = await api.ok(StockServiceUrl, { action: 'GetSalesList', op_type: 1 })
  const data_id = Number(SalesList[0]?.id)
  await app.open('erpSaleOrderDetail', { id: data_id })
  await app.operate('更新备注')
  // The form is already open with the old remark when this call replaces it, so the save below
  // rests on outdated data and is refused.
  await api.ok(StockServiceUrl, { action: 'SaveRemark', data_id, data_type: 1, remark: '同事的备注' })
  await app.fill('备注(打印时不显示)', '我的备注')
  await app.tap('保存提交')
  await app.says('该记录已被修改，请重新打开后再编辑')
  await app.goBack()
  await app.operate('更新备注')
  await expect(app.top.getByLabel('备注(打印时不显示)')).toHaveValue('同事的备注')
})

test('a return that is opened by its id alone is shown as a return, and leads to its source', async ({ app }) => {
  const api = await app.signIn()
  const { PurchaseList } = await api.ok(StockServiceUrl, { action: 'GetPurchaseList', op_type: 2, keyword: '外壳磕碰' })
  // No type is passed along, so the page has to learn from the record itself that it shows a
  // return.
  await app.open('erpPurchaseOrderDetail', { id: PurchaseList[0]?.id })
  await shows(app, '采购退货详情')
  await app.tap('出库记录')
  await shows(app, '恒温煮茶器')
  await app.tap('关联数据')
  await app.tap('1553.75')
  await shows(app, '采购订单详情')
  await app.tap('关联数据')
  await expect(app.text('已退')).toHaveCount(1)
})

test('a seller without the right to sale prices finds them masked on the page and on the receipt', async ({
  app,
  server,
}) => {
  // The grant is taken away before the clerk signs in, so the session starts without it.
  runSql(server, `update roles set grants = json_remove(grants, '$.stock_product_list') where name = '员工'`)
  await app.signIn('clerk')
  const printer = await connectPrinter(app)
  await openSale(app, '340.00')
  await shows(app, '*** * 2.5 千克')
  // 2.5 at 136.00 make 340.00. Both figures are checked, since the total and the visible quantity
  // would give the price away.
  await expect(app.text(/340\.00|136\.00/)).toHaveCount(0)
  await app.operate('打印')
  await app.says('打印完成')
  expect(JSON.stringify(await printer.receipts())).not.toMatch(/340\.00|136\.00/)
})
