import { FinanceServiceUrl } from '@/domain/services'
import type { Api } from '../support/api.ts'
import { expect, test } from '../support/index.ts'

async function heldBy(api: Api, keyword: string) {
  const { EmployeeList } = await api.ok(FinanceServiceUrl, { action: 'GetPettyCashEmployeeList', keyword })
  return Number(EmployeeList[0]?.torepaid_amount)
}

test('an application is audited, paid and confirmed; a return of part of it outlives an edit', async ({ app }) => {
  const api = await app.signIn()
  await app.open('pettyCashManage')
  await app.tap('申请')
  await app.tap('添加')
  await app.tap('备用金申请')
  await app.fill('金额:', '1000')
  await app.submit('提交保存')
  await app.tap('1000.00')

  await app.operate('审核通过')
  await app.answer()
  await app.says('审核成功')
  await app.operate('转为备用金')
  await app.isOn('addPettyCash')
  await app.pick('请选择支付账户', '现金')
  await app.submit('提交保存')
  await expect(app.text('已转为备用金待确认接收')).toBeVisible()
  await app.operate('确认接受')
  await app.answer()
  await expect(app.text('已确认接收')).toBeVisible()

  await app.open('pettyCashManage')
  await app.tap('使用')
  await app.tap('添加')
  await app.tap('归还备用金')
  await app.isOn('addPettyCash')
  await app.tap('请选择员工')
  await app.isOn('commonSelectSponsorPetty')
  await app.tap('林远舟')
  await app.fill('请输入本次核销金额', '400')
  await app.tap('保存')
  await app.isOn('addPettyCash')
  await app.pick('请选择支付账户', '现金')
  await app.submit('提交保存')

  await app.tap('400.00')
  await app.operate('编辑')
  await expect(app.text('林远舟')).toBeVisible()
  await app.fill('详细事项', '差旅结余')
  await app.submit('提交保存')
  await app.isOn('pettyCashUseDetail')
  await expect(app.text('差旅结余')).toBeVisible()
  await expect(app.text('归还备用金')).toBeVisible()
  expect(await heldBy(api, '林远舟')).toBe(600)
})

test('petty cash pays a payable, and a reimbursement', async ({ app }) => {
  const api = await app.signIn()
  const holder = '许婉婷'
  const before = await heldBy(api, holder)
  await app.open('addPettyCashCheck')
  await app.tap('请选择员工')
  await app.tap(holder)
  await app.tap('请选择来往单位')
  await app.tap('迅达物流')
  await app.isOn('checkHgBill')
  await app.fill('自动核销总额', '300')
  await app.tap('保存')
  await app.isOn('addPettyCashCheck')
  await app.submit('提交保存')

  const { list } = await api.ok(FinanceServiceUrl, { action: 'GetBillList', flow_type: 55, keyword: holder })
  await app.open('addSpendBill', { relation_type: 2, relation_id: list[0]?.id })
  await app.tap('抵消备用金')
  // Without the tick, the amount is as it was entered.
  await app.fill('金额:', '9000')
  for (const amount of ['9000', before.toFixed(2)]) {
    await app.tap('抵消备用金')
    await expect(app.top.getByLabel('金额:')).toHaveValue(amount)
  }
  await app.fill('金额:', String(list[0]?.amount_balance))
  await app.tap('保存账单')
  await app.says('成功')

  const uses = await api.ok(FinanceServiceUrl, { action: 'GetBillList', flow_type: 8, status: 1 })
  for (const { id } of uses.list) {
    await app.open('pettyCashUseDetail', { id, flow_type: 8 })
    await app.operate('审核通过')
    await app.answer()
    await expect(app.text('已审核')).toBeVisible()
  }
  expect(await heldBy(api, holder)).toBe(before - 300 - Number(list[0]?.amount_balance))
})
