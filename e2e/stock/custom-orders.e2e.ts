import { CustomerServiceUrl, CustomOrderServiceUrl, FinanceServiceUrl } from '@/domain/services'
import { today } from '@/domain/dates'
import { firstRow } from '../support/database.ts'
import { expect, test, type App } from '../support/index.ts'
import { draw, PAYMENT_SCREEN } from '../tools/recognition/pictures.ts'

async function chooseTemplate(app: App, name: string) {
  await app.tap('产品模板')
  await app.tap(name)
}

async function takeToday(app: App) {
  await app.tap('请选择订单日期')
  await app.tap('确定')
}

test('a sale is entered from a product and a typed line, settled, and revoked', async ({ app, server }) => {
  const api = await app.signIn()
  const idOf = (table: string, name: string) =>
    firstRow<{ id: number }>(server, `select id from ${table} where name = '${name}'`).id
  const customer = { customer_name: '定制客户', customer_type: idOf('categories', '客户') }
  const { customerId: payee_id } = await api.ok(CustomerServiceUrl, { action: 'SaveCustomer', ...customer })
  const advance = { add_type: 'pre_receive', amount: 150, paytype_id: idOf('accounts', '现金') } as const
  await api.ok(FinanceServiceUrl, { action: 'SavePreReceivable', ...advance, payee_id, date: today() })

  await app.tap('功能')
  await app.tap('定制销售')
  await expect(app.shown('.amount-tile').first()).toContainText('842.40')
  await app.tap('销售订单')
  await app.isOn('customOrderList')
  await app.tap('添加')
  await chooseTemplate(app, '玻璃')
  await app.tap('保存订单')
  await app.says('请添加产品')

  await app.tap('选择产品')
  await app.tap(/钢化茶台面/)
  await app.tap('选好了')
  await app.isOn('addCustomOrder')
  await app.tap('新增一行产品')
  await app.tap('关闭')
  await expect(app.text('共1个产品')).toBeVisible()
  await app.tap('新增一行产品')
  await app.fillAll({ 名称: '000', 长: '1.5', 单价: '.5' })
  await app.fill('单价', '.')
  await app.tap('确定')
  await app.says('单价请输入正确的数字')
  await app.fillAll({ 单价: '180', 高: '2.4' })
  await app.fill('单价', '.')
  await app.tap('添加图片')
  await app.chooseFile('从相册选择', { ...(await draw(app.browser, PAYMENT_SCREEN, 0.1)), name: '图纸.heic' })
  await expect(app.top.getByLabel('查看图纸.heic')).toBeVisible()
  await expect(app.text('上传中...')).toBeHidden()
  await app.tap('确定')
  await expect(app.text('合计金额: 842.40')).toBeVisible()

  await app.pick('请选择来往单位', '定制客户')
  await takeToday(app)
  await app.submit('保存并财务处理')
  await app.isOn('customOrderSalesFinance')
  await app.fill('预收货款:', '150')
  await app.fill('本次实收:', '400')
  await app.pick('请选择支付账户', '现金')
  await app.pick('收入分类', '利息收入')
  await app.pick('经手人', '沈静')
  await app.submit('保存')

  await app.isOn('customOrderList')
  await expect(app.shown('.order-card').first()).toContainText(/定制客户.*842\.40.*未执行金额:\s*0\.00.*已成交/)
  await app.tap('定制客户')
  await expect(app.top.getByLabel('查看图片1')).toBeVisible()
  await app.tap('财务明细')
  await app.shown('.entry-card').filter({ hasText: '292.40' }).click()
  await app.isOn('receivePayDetail')
  await app.goBack()
  await app.operate('变更状态')
  await app.answer()
  await app.says('撤销成功')

  await app.operate('编辑')
  await app.tap('产品模板')
  await app.says('编辑订单时产品模板不可修改')
  await app.tap('钢化茶台面')
  await app.tap('删除')
  await app.answer()
  await expect(app.text('合计金额: 648.00')).toBeVisible()
  await app.submit('保存订单')
  const { list } = await api.ok(CustomOrderServiceUrl, { action: 'GetOrderList', order_type: '1', payee: payee_id })
  const { data } = await api.ok(CustomOrderServiceUrl, { action: 'GetOrderInfo', id: Number(list[0]?.id) })
  expect(data.product_list).toMatchObject([
    { [`field${idOf('library_fields', '名称')}`]: '000', amount: '648', image_arr: expect.stringContaining('/files/') },
  ])

  await app.isOn('customOrderDetail')
  await app.goBack()
  await app.isOn('customOrderList')
  await app.goBack()
  await expect(app.shown('.amount-tile').first()).toContainText('1490.40')
})

test('whoever lacks the templates or their columns after a break gets them at the next tap', async ({ app }) => {
  await app.signIn()
  const refuseOnce = () =>
    app.browser.route(`**/${CustomOrderServiceUrl}`, (route) => route.fulfill({ json: { ReturnValue: 'false' } }), {
      times: 1,
    })
  await refuseOnce()
  await app.open('addCustomOrder')
  await app.tap('产品模板')
  await refuseOnce()
  await app.tap('门窗')
  await app.tap('新增一行产品')
  await app.says('模板字段加载中，请稍后重试')
  await app.tap('新增一行产品')
  await expect(app.text('材质')).toBeVisible()

  await refuseOnce()
  await app.open('customGoodsManage')
  await app.tap('重新加载')
  await expect(app.text('钢化茶台面')).toBeVisible()
})

test('an order with both sides waits for its audit, and its purchase side is then paid on its own', async ({ app }) => {
  await app.signIn()
  await app.open('customOrderMergeList')
  await app.tap('添加')
  await chooseTemplate(app, '门窗')
  await app.tap('新增一行产品')
  await app.fillAll({ 材质: '钢化', 长: '9', 数量: '2' })
  await app.says('长不能大于6')
  await app.fill('进价', '875')
  await app.tap('确定')
  await expect(app.shown('.totals-line')).toHaveText(/销售合计: 1800\.00\s*采购合计: 1750\.00/)
  await app.pick('请选择来往单位', '杭州云栖酒店')
  await app.pick('请选择关联项目', '西溪门店升级')
  await takeToday(app)
  // There is nothing to settle yet, so it goes back.
  await app.submit('保存并财务处理')

  await app.tap('杭州云栖酒店')
  await app.operate('审核')
  await app.tap('审核通过')
  await app.says('审核通过')
  await app.operate('采购财务')
  await expect(app.text(/1750\.00/).first()).toBeVisible()
  await app.tap('部分付款')
  await app.fill('本次实付:', '0')
  await app.fill('应付金额:', '750')
  await app.submit('保存')
  await expect(app.top).toContainText(/销售未执行金额\s*1800\.00\s*采购未执行金额\s*1000\.00/)

  await app.goBack()
  await app.tap('搜索')
  await app.tap('请选择订单类型')
  await app.tap('确定')
  await app.tap('搜索')
  await expect(app.shown('.order-card')).toHaveText([/富阳山居茶室.*842\.40/])
})
