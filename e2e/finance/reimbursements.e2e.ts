import { EmployeeServiceUrl, FinanceServiceUrl } from '@/domain/services'
import { expect, test, type App } from '../support/index.ts'

async function approve(app: App) {
  await app.operate('审核通过')
  await app.fill('请输入审核备注', '同意')
  await app.answer()
  await app.says('审核报销成功')
}

test('a multi-line claim is entered, approved, paid, and open again once its payment is deleted', async ({ app }) => {
  const api = await app.signIn()
  const { paytype_id } = await api.ok(FinanceServiceUrl, { action: 'SavePayType', paytype_name: '报销专户' })
  await api.ok(EmployeeServiceUrl, {
    action: 'SaveEmployee',
    real_name: '员工甲',
    mobile: '13857100099',
    sex: '男',
    status: 1,
  })
  const balance = async () =>
    (await api.ok(FinanceServiceUrl, { action: 'GetPayTypeInfo', id: paytype_id })).PayTypeInfo.balance

  await app.open('declareManage')
  await app.tap('添加')
  await app.fill('报销金额:', '9')
  await app.tap('多笔报销')
  await app.tap('保存账单')
  await app.says('多笔报销不能为空')
  await app.tap('新增多笔报销')
  await app.fill('报销金额', '120.5')
  await app.pick('支出科目', '业务招待')
  await app.tap('新增一行')
  await app.fill('报销金额', '79.5')
  await app.pick('支出科目', '物流运费')
  await app.tap('保存')
  await app.pick('报销员工', '员工甲')
  await app.submit('保存账单')

  await app.isOn('declareManage')
  await app.tap('汇总')
  await app.tap('员工甲')
  const sums = app.top.locator('.sums dd')
  await app.isOn('declareDetailList')
  await expect(sums).toHaveText(['200.00', '200.00', '0.00'])
  await app.tap('报销余额:')
  await approve(app)

  await app.operate('转为支出')
  await app.isOn('addSpendBill')
  await app.tap('业务招待')
  await app.isOn('addMultiIncomeBill')
  for (const _ of ['second line', 'first line']) await app.pick('请选择支付账户', '报销专户')
  await app.tap('保存')
  await app.pick('经手人', '许婉婷')
  await app.submit('保存账单', '添加账单成功')

  // The demo company audits expenditure too.
  await app.isOn('declareDetail')
  await app.tap('关联数据')
  await app.tap('查看详情')
  await app.isOn('billDetail')
  await app.operate('审核通过')
  await app.answer()
  await app.says('审核账单成功')
  expect(await balance()).toBe('-200.00')
  await app.goBack()
  await app.isOn('declareDetail')
  await app.tap('基本信息')
  await expect(app.text('已报销')).toBeVisible()

  await app.tap('关联数据')
  await app.tap('查看详情')
  await app.isOn('billDetail')
  for (const [operation, message] of [
    ['变更状态', '变更状态成功'],
    ['删除', '删除账单成功'],
  ] as const) {
    await app.operate(operation)
    await app.answer()
    await app.says(message)
  }
  await app.skip()
  await app.isOn('declareDetail')
  await expect(app.text('暂无数据')).toBeVisible()
  await app.goBack()
  await expect(sums).toHaveText(['200.00', '200.00', '0.00'])
  expect(await balance()).toBe('0.00')
})

test('an edited withdrawal stays a withdrawal, and the pages beneath follow', async ({ app }) => {
  await app.signIn()
  await app.open('investmentManage')
  await app.tap('添加')
  await app.tap('新增撤资')
  await app.fill('撤资金额:', '20000')
  await app.tap('提交保存')
  await app.says('股东不能为空')
  await app.pick('股东', '林远舟')
  await app.pick('支付账户', '工商银行')
  await app.fill('备注', '购房撤资')
  await app.submit('提交保存')

  await app.tap('购房撤资')
  await app.operate('编辑')
  await app.fill('撤资金额:', '25000')
  await app.submit('提交保存')
  await app.isOn('investmentDetail')
  await expect(app.text('-25000.00')).toBeVisible()
  await expect(app.text('股东撤资')).toBeVisible()

  await app.goBack()
  await app.tap('汇总')
  await expect(app.top.locator('.list-card', { hasText: '林远舟' }).last().locator('dd')).toHaveText([
    '95000.00',
    '12000.00',
    '83000.00',
  ])
})
