/*
 * Takes stock counts and transfers through their whole life in the browser, mostly to see what
 * happens to serial numbers on the way. A document is saved first and moves stock in a later step,
 * by posting or by outbound delivery, so the tests check both stages. Two tests prepare their data
 * through the service: one to make the serial list fail once, the other to get more numbers than
 * anyone would type.
 */
import { StockServiceUrl } from '@/domain/services'
import { expect, test, type App } from '../support/index.ts'

async function chooseGoods(app: App, ...names: string[]) {
  await app.tap('选择商品')
  await app.isOn('commonSelectGoods')
  for (const name of names) await app.text(name).first().click()
  await app.tap('选好了')
}

/**
 * Waits until the text area is gone, so it suits entries that are accepted. A refused one would
 * leave the area open and fail here.
 */
async function enterBatch(app: App, button: string, codes: string) {
  await app.tap(button)
  await app.top.locator('textarea:visible').fill(codes)
  await app.tap('保存')
  await expect(app.top.locator('textarea:visible')).toHaveCount(0)
}

test('a count by scan and by serial numbers is saved, edited, posted and revoked', async ({ app }) => {
  await app.signIn()
  await app.open('erpGoodsStockPan')
  await app.top.locator('.add-button button').click()
  // Goods cannot be chosen before the warehouse is known, so this first attempt has to be refused.
  await app.tap('选择商品')
  await app.says('请先选择盘点仓库')
  await app.pick('请选择盘点仓库', '默认仓库')
  await app.pick('请选择盘点人', '周小川')
  await chooseGoods(app, '恒温煮茶器')

  await app.tap('恒温煮茶器')
  await app.tap('选择序列号')
  await app.isOn('addErpGoodsSN')
  await app.tap('选择序列号')
  await app.tap('全选')
  // After everything is selected, this tap takes one number out again. With n in stock, n - 1 stay
  // ticked, and the two typed below make n + 1, hence the surplus of 1.
  await app.tap('ZC2001')
  await app.tap(/^确定\(\d+\)$/)
  await app.says(/已选择 \d+ 个序列号/)
  // "0000" has to stay a text: read as a number it would become 0 and lose its zeros.
  await enterBatch(app, '批量添加', '0000,K07')
  await app.tap('保存')
  await app.isOn('addErpGoodsStockPan')
  await app.fill('请输入备注信息', '货架底层')
  await app.tap('保存')
  await expect(app.text('盘盈 +1')).toBeVisible()
  await expect(app.text('备注: 货架底层')).toBeVisible()

  await app.scanCode('扫码添加', '6901234567892')
  await app.fill('请输入实盘数', '3')
  await app.tap('保存')
  await app.submit('保存信息')

  await app.isOn('erpGoodsStockPan')
  await app.shown('.list-card').filter({ hasText: '周小川' }).click()
  await app.operate('编辑')
  // The scanned product is removed again, so the posted count must no longer show it.
  await app.tap('诸暨香榧')
  await app.tap('删除')
  await app.submit('保存信息')
  await app.isOn('erpGoodsStockPanDetail')
  await app.operate('过账')
  await app.answer()
  await app.says('过账成功')
  await expect(app.text('诸暨香榧')).toHaveCount(0)
  await app.tap('查看序列号')
  await expect(app.text('1. 0000')).toBeVisible()
  await app.answer('关闭')

  // The posting is revoked before the count is deleted, and the list is then left with two others.
  await app.operate('撤销过账')
  await app.answer()
  await app.says('撤销过账成功')
  await app.operate('删除')
  await app.answer()
  await app.says('删除成功')
  await app.skip()
  await app.isOn('erpGoodsStockPan')
  await expect(app.shown('.list-card')).toHaveCount(2)
})

test('a count takes no pasted serial number before it knows those in the warehouse', async ({ app }) => {
  const { ok } = await app.signIn()
  const [serial] = (await ok(StockServiceUrl, { action: 'GetProductSNList', status: 1 })).ProductSNList
  // The first number in stock gets a known text, so that the pasted one is certain to exist in
  // this warehouse.
  await ok(StockServiceUrl, { action: 'SaveSerialNumber', SerialNumberId: Number(serial?.id), serial_number: 'CZ-77' })
  const isSerials = (body: string | null) => body?.includes('GetProductSNList')
  let failures = 1
  await app.browser.route('**/StockService.ashx', (route) =>
    isSerials(route.request().postData()) && failures-- > 0
      ? route.fulfill({ json: { ReturnValue: 'false', ReturnMessage: '系统繁忙' } })
      : route.continue(),
  )

  const { product_id, warehouse_id } = serial ?? {}
  await app.open('addErpGoodsSN', { page_type: 'pan', product_id, warehouse_id })
  await app.says('系统繁忙')
  await app.tap('批量添加')
  // Filled by hand and not with enterBatch, which expects the first save to succeed.
  await app.top.locator('textarea:visible').fill('CZ-77')
  await app.tap('保存')
  await app.says('可用序列号加载中，请稍候')
  // The text is still in place, and the same save is accepted once the list has arrived.
  await app.tap('保存')
  await expect(app.top.getByLabel('第1个序列号')).toHaveValue('CZ-77')
})

test('a transfer carries the chosen serial number to the other warehouse, where it can be corrected', async ({
  app,
}) => {
  await app.signIn()
  await app.open('addErpGoodsStockTransfer')
  await app.pick('请选择调出仓库', '默认仓库')
  await app.pick('请选择调入仓库', '西溪门店仓')
  await app.pick('请选择调拨人', '周小川')
  await chooseGoods(app, '恒温煮茶器')
  await app.tap('恒温煮茶器')
  await app.fill('请输入调拨数', '2')
  await app.tap('保存')
  await app.submit('保存信息')

  await app.open('erpGoodsStockTransfer')
  await app.shown('.list-card').first().click()
  await expect(app.text('560.00')).toBeVisible()
  await app.operate('出库')
  await app.tap('选择序列号')
  await app.isOn('addErpGoodsHaveSN')
  await enterBatch(app, '批量录入', 'ZC2001,ZC2001,X9')
  // The first ZC2001 is taken, its repetition is skipped as already present, and X9 is skipped
  // because it cannot be chosen here.
  await app.says('录入成功1个，1个不在可选范围跳过，1个已存在跳过')
  await app.tap('保存')
  await app.isOn('erpCommonOrderStockOut')
  await app.submit('保存')
  await app.isOn('erpGoodsStockTransferDetail')
  // One of the two pieces has left, so the transfer is only partly delivered.
  await expect(app.text('部分出库').first()).toBeVisible()
  await expect(app.text('ZC2001')).toBeVisible()

  await app.open('erpGoodsSnManage')
  await app.tap('ZC2001')
  await expect(app.top.getByRole('dialog')).toContainText('西溪门店仓')
  // Typed with spaces around it, the number has to be found as ZC2002 afterwards.
  await app.fill('请输入序列号', ' ZC2002 ')
  await app.answer('保存')
  await app.says('保存成功')
  await expect(app.text('ZC2002')).toBeVisible()
})

test('all of 450 serial numbers are offered when a count is posted, and no more are ticked than were counted', async ({
  app,
}) => {
  const { ok } = await app.signIn()
  const { CheckList } = await ok(StockServiceUrl, { action: 'GetCheckList', status: 2 })
  const { ProductSNList } = await ok(StockServiceUrl, { action: 'GetProductSNList' })
  const { warehouse_id = 0, employee_id = 0, date = '' } = CheckList[0] ?? {}
  // Saves a count of one product and returns its id. It borrows the warehouse, employee and date
  // of an existing count, and nothing is posted yet.
  async function count(actual_quantity: number, serial_sn: string[]) {
    const product_data = JSON.stringify([
      { product_id: ProductSNList[0]?.product_id, unit: '台', actual_quantity, serial_sn },
    ])
    return (await ok(StockServiceUrl, { action: 'SaveCheck', warehouse_id, employee_id, date, product_data })).id
  }
  const codes = Array.from({ length: 450 }, (_, index) => `S${index + 1}`)
  // Posting this count puts S1 to S450 in stock. It has to come before the second count, which
  // chooses from them.
  await ok(StockServiceUrl, { action: 'CheckPosting', checkId: await count(450, codes), product_list: '[]' })

  await app.open('addErpCheckPan', { checkId: await count(3, []) })
  await app.tap('选择序列号')
  await app.tap('请选择序列号')
  await expect(app.text('已选: 0/450')).toBeVisible()
  await app.fill('请输入序列号搜索', 'S44')
  // "S44" matches 11 numbers, S44 and S440 to S449. The count is 3, so selecting all stops after
  // the first three and says so.
  await app.tap('全选')
  await app.says('最多可以选择3个序列号')
  await app.tap('确定(3)')
  await app.tap('保存')
  await app.submit('过账', '过账成功')

  const left = await ok(StockServiceUrl, { action: 'GetProductSNList', warehouse_id, status: 1 })
  // Posting a count of 3 leaves just the ticked numbers in stock; the other 447 are gone from the
  // list.
  expect(left.ProductSNList.map((row) => row.serial_number)).toEqual(['S44', 'S440', 'S441'])
})
