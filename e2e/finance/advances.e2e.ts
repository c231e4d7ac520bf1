import { FinanceServiceUrl } from '@/domain/services'
import type { App } from '../support/app.ts'
import { expect, test } from '../support/index.ts'

const PARTY = '青禾网店散客'

const total = (app: App) => app.shown('.list-total')

async function start(app: App, operation: string) {
  await app.tap('添加')
  await app.tap(operation)
}

async function chooseAccount(app: App) {
  await app.tap('请选择支付账户')
  await app.tap('工商银行')
}

test('an advance is entered and refunded from its drill-down, which follows the deletion of the refund', async ({
  app,
}) => {
  await app.signIn()
  await app.open('preReceivablePayManage', { pre_flow_type: 3, pre_category_type: 5 })
  await start(app, '新增预收')
  await app.fill('金额:', '1000')
  await chooseAccount(app)
  await app.tap('请选择来往单位')
  await app.tap(PARTY)
  await app.submit('保存账单')
  await app.isOn('preReceivablePayManage')

  await app.tap(PARTY)
  await app.isOn('preReceivablePayGroupManage')
  await expect(total(app)).toHaveText('预收货款余额: 1000.00')
  await start(app, '预收货款退回')
  await app.isOn('checkPreReceivablePayBill')
  await app.fill('自动核销总额', '200')
  await app.tap('保存')
  await chooseAccount(app)
  await app.submit('保存账单')
  await expect(total(app)).toHaveText('预收货款余额: 800.00')

  await app.tap('退款')
  await expect(total(app)).toContainText('200.00')
  await app.tap('预收货款退回')
  await app.isOn('preReceivePayUseDetail')
  await app.operate('删除')
  await app.answer()
  await app.says('删除账单成功')
  await app.skip()
  await expect(total(app)).toHaveText('退款总额: 0.00')
  await app.tap('明细')
  await expect(total(app)).toHaveText('预收货款余额: 1000.00')
})

test('a loan entered as an opening balance stays one through an edit, which its detail page shows', async ({ app }) => {
  const api = await app.signIn()
  await app.open('addPreReceivablePay', { add_type: 'lend' })
  await app.fill('金额:', '5000')
  await app.fill('利息', '50')
  await app.tap('请选择来往单位')
  await app.tap(PARTY)
  await app.tap('期初余额')
  await expect(app.text('手续费')).toBeHidden()
  await app.submit('保存账单')

  const { list } = await api.ok(FinanceServiceUrl, { action: 'GetBillList', flow_type: 4, keyword: PARTY })
  await app.open('preReceivePayDetail', { id: list[0]?.id, flow_type: 4 })
  await expect(app.text('预付借款详情')).toBeVisible()
  await app.operate('编辑')
  await app.isOn('addPreReceivablePay')
  await app.fill('金额:', '6000')
  await app.submit('保存账单')
  await app.isOn('preReceivePayDetail')
  await expect(app.top).toContainText(/剩余金额:\s*6000\.00\s*账单利息:\s*50\.00.*支付账户:\s*期初余额/)
})
