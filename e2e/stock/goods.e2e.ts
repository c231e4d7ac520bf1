import { FinanceServiceUrl } from '@/domain/services'
import { connectPrinter, expect, test, type App } from '../support/index.ts'

const names = (app: App) => app.shown('.goods-item strong')

async function openProduct(app: App, name: string, product_type = 1) {
  await app.open('erpGoodsManage', { product_type })
  await app.tap(name)
  await app.isOn('erpGoodsDetail')
}

test('goods are narrowed by class, stock, status and keyword', async ({ app }) => {
  await app.signIn()
  await app.open('erpGoodsManage')
  for (const entry of ['产品分类', '茶叶', '绿茶', '全部']) await app.tap(entry)
  await expect(names(app)).toHaveText(['桂花龙井', '西湖龙井'])
  await expect(app.text('产品数量: 2')).toBeVisible()

  for (const entry of ['全部库存商品', '库存为零商品']) await app.tap(entry)
  await expect(names(app)).toHaveText(['桂花龙井'])
  for (const entry of ['全部状态', '上架产品']) await app.tap(entry)
  await expect(app.text('暂无数据')).toBeVisible()

  await app.open('erpGoodsManage')
  await app.fill('请输入搜索关键词', '6901234567892')
  await app.skip(400)
  await expect(names(app)).toHaveText(['诸暨香榧'])
})

test('a service is taken off sale, binned, found in the bin of its own kind and restored', async ({ app }) => {
  await app.signIn()
  await openProduct(app, '礼盒定制包装', 5)
  await expect(app.top.getByRole('tab')).toHaveText(['基本信息', '图片与描述'])
  await app.operate('下架产品')
  await app.answer()
  await expect(app.text('停售')).toBeVisible()
  await app.operate('删除')
  await app.answer()
  await app.says('删除成功')
  await app.skip()
  await expect(app.text('产品数量: 0')).toBeVisible()

  await app.tap('更多')
  await app.tap('回收站')
  await app.isOn('erpRecycleGoodsManage')
  await expect(names(app)).toHaveText(['礼盒定制包装'])
  await app.tap('礼盒定制包装')
  await app.operate('恢复产品')
  await app.answer()
  await app.says('恢复成功')
  await app.skip()
  await expect(app.text('暂无数据')).toBeVisible()
  await app.goBack()
  await expect(app.shown('.goods-item')).toHaveText([/礼盒定制包装.*已下架.*80\.00/])
})

test('a clerk sees sale prices only, in the list, the detail and an assembly', async ({ app }) => {
  await app.signIn('clerk')
  await app.open('erpGoodsManage', { product_type: 2 })
  await expect(app.shown('.goods-item')).toHaveText([/采购价:\*\*\*销售价:428\.00/])
  await app.tap('江南茶礼')
  await expect(app.shown('.option-card')).toHaveText([/产品售价:428\.00.*采购价格:\*\*\*/])
  await app.tap('组装产品')
  await expect(app.shown('.list-card').first()).toHaveText(/售价:168\.00采购价:\*\*\*.*合计: ?336\.00/)
})

test('one label is printed for each unit, however often the printing is started', async ({ app }) => {
  await app.signIn()
  const printer = await connectPrinter(app)
  await app.tap('标签模式')
  await openProduct(app, '安吉白茶')
  await printer.behave({ isStalled: true })
  await app.operate('标签打印')
  await app.operate('标签打印')
  await printer.behave({ isStalled: false })
  await app.says('标签打印完成')
  const labels = (await printer.labels()).map((lines) => lines.join())
  expect(labels).toEqual(['128.00 盒', '248.00 提', '2360.00 箱'].map((text) => expect.stringContaining(text)))
})

test("a bill's goods line is priced by the catalogue in each of its units", async ({ app }) => {
  const api = await app.signIn()
  const { list } = await api.ok(FinanceServiceUrl, { action: 'GetBillList', flow_type: 1, keyword: '会议伴手礼' })
  await app.open('addIncomeBill', { id: list[0]?.id })
  await app.tap('添加产品明细')
  await app.isOn('commonSelectGoods')
  await app.fill('请输入搜索关键词', '安吉白茶')
  await app.skip(400)
  await app.top.getByRole('checkbox', { name: '安吉白茶' }).first().click()
  await app.tap('选好了')
  await app.isOn('addIncomeBill')
  await app.tap(/^安吉白茶（125g）/)
  await app.tap('单位:')
  await app.top.getByText(/^箱/).last().click()
  await expect(app.top.getByLabel('单价:')).toHaveValue('2360.00')
})
