import { ORDER_KIND, ORDER_STATE } from '@/domain/orders'
import { StockServiceUrl } from '@/domain/services'
import { expect, test, type Api, type App } from '../support/index.ts'

const cards = (app: App) => app.shown('.list-card')

async function lineOf({ ok }: Api, keyword: string, quantity: number, price: number) {
  const [goods] = (await ok(StockServiceUrl, { action: 'GetStockBalance', keyword })).ProductList
  return { product_id: goods?.id, spec_ids: '', unit: goods?.unit, quantity, sale_price: price, purchase_price: price }
}

/** With the counterparty of the demo's latest sale. */
async function headOf({ ok }: Api) {
  const [sale] = (await ok(StockServiceUrl, { action: 'GetSalesList', op_type: ORDER_KIND.Order })).SalesList
  return { payee_id: Number(sale?.payee_id), date: '2099-01-01', order_status: ORDER_STATE.Concluded }
}

async function moveFirst(app: App, button: string, page: 'erpCommonOrderStockIn' | 'erpCommonOrderStockOut') {
  await cards(app).first().getByRole('button', { name: button }).click()
  await app.isOn(page)
}

async function tickSerials(app: App, ...codes: string[]) {
  await app.isOn('addErpGoodsHaveSN')
  await app.tap('选择序列号')
  for (const code of codes) await app.tap(code)
  await app.tap(`确定(${codes.length})`)
  await expect(app.text('选择未使用序列号')).toBeHidden()
  await app.tap('保存')
}

test('goods come in a part at a time with their serial numbers, go out, and one comes back', async ({ app }) => {
  const api = await app.signIn()
  const head = await headOf(api)
  await api.ok(StockServiceUrl, { action: 'SaveWarehouse', warehouse_name: '分仓' })
  const lines = [await lineOf(api, '恒温煮茶器', 3, 280), await lineOf(api, '临安山核桃', 7.25, 80)]
  const product_data = JSON.stringify(lines)
  await api.ok(StockServiceUrl, { action: 'SaveInbound', ...head, product_data })

  await app.open('erpGoodsOrderInStock')
  await expect(cards(app).first()).toContainText(/待入库数量: 10.25.*其它入库/s)
  await moveFirst(app, '入库', 'erpCommonOrderStockIn')
  await app.tap('录入序列号')
  await app.says('请先选择入库仓库')
  await app.pick('入库仓库', '分仓')
  const quantity = app.top.getByLabel('本次入库')
  await quantity.fill('9')
  await expect(quantity).toHaveValue('7.25')
  await quantity.fill('2.5')
  await app.tap('录入序列号')
  await app.isOn('addErpGoodsSN')
  await app.scanCode('扫码添加', 'N-1，N2 1')
  await app.tap('保存')
  await app.pick('入库仓库', '默认仓库')
  await app.pick('入库仓库', '分仓')
  await app.submit('保存')
  await app.isOn('erpGoodsOrderInStock')
  await expect(cards(app).first()).toContainText(/待入库数量: 4.75.*已入库数量:\s*5.5/s)

  const sold = await lineOf(api, '恒温煮茶器', 2, 0)
  const sale = { action: 'SaveSales', ...head, op_type: ORDER_KIND.Order } as const
  const { id: salesId } = await api.ok(StockServiceUrl, { ...sale, product_data: JSON.stringify([sold]) })
  await app.open('erpGoodsOrderOutStock')
  await moveFirst(app, '出库', 'erpCommonOrderStockOut')
  await app.pick('出库仓库', '分仓')
  await expect(app.text('库存余额: 3')).toBeVisible()
  await app.tap('保存')
  await app.says('请至少输入一个产品的本次出库数量')
  await app.tap('选择序列号')
  await app.isOn('addErpGoodsHaveSN')
  await app.scanCode('扫码录入', 'N-1')
  await app.says('录入成功1个')
  await app.scanCode('扫码录入', 'N2')
  await app.tap('保存')
  await app.isOn('erpCommonOrderStockOut')
  await app.submit('保存')

  const { salesInfo } = await api.ok(StockServiceUrl, { action: 'GetSalesInfo', salesId })
  const returned = JSON.stringify([{ ...sold, quantity: 1, refund_product_id: salesInfo.product_list[0]?.id }])
  await api.ok(StockServiceUrl, {
    ...sale,
    op_type: ORDER_KIND.Return,
    source_order_id: salesId,
    product_data: returned,
  })
  await app.open('erpGoodsOrderInStock')
  await app.tap('退货入库')
  await moveFirst(app, '入库', 'erpCommonOrderStockIn')
  await app.pick('入库仓库', '默认仓库')
  await app.tap('录入序列号')
  await app.says('该产品在原始销售单中无可退序列号')
  await app.pick('入库仓库', '分仓')
  await app.tap('录入序列号')
  await app.isOn('addErpGoodsHaveSN')
  await app.tap('选择序列号')
  await expect(app.shown('.offered li')).toHaveText(['N-1', 'N2'])
  await app.tap('取消')
  await tickSerials(app, 'N-1')
  await app.isOn('erpCommonOrderStockIn')
  await app.submit('保存')

  await app.open('erpGoodsStockBalance')
  await app.fill('请输入产品名称/编号', '煮茶器')
  await expect(cards(app)).toHaveCount(1)
  await app.tap('搜索')
  await app.pick('请选择仓库', '分仓')
  await app.tap('搜索')
  await expect(cards(app)).toContainText(/入库: 4\s*出库: 2\s*库存: 2/)

  await app.open('erpGoodsStockFlow')
  await expect(cards(app).first()).toContainText(/销售退货\s*入库数量: 1.*库存余额:\s*2/s)
  await app.tap('出库流水')
  await expect(cards(app).first()).toContainText(/销售出库\s*出库数量: 2/)
  await cards(app).first().click()
  await app.isOn('erpSaleOrderDetail')
  await app.tap('出库记录')
  await expect(app.shown('.count-bar')).toHaveText(/记录条数: 1\s*合计出库: 2/)
})
