import { CategoryServiceUrl, FinanceServiceUrl } from '@/domain/services'
import { today } from '@/domain/dates'
import { signInByApi, type Api } from './support/api.ts'
import type { App } from './support/app.ts'
import { expect, test } from './support/index.ts'

async function spend(api: Api) {
  const accounts = await api.ok(CategoryServiceUrl, { action: 'GetCategoryList', category_type: 'paytype' })
  const subjects = await api.ok(CategoryServiceUrl, { action: 'GetCategoryList', category_type: 'expendituretype' })
  const { bill_id } = await api.ok(FinanceServiceUrl, {
    action: 'SaveExpenditure',
    amount: '200',
    date: today(),
    paytype_id: accounts.CategoryList[0]?.id,
    category_id: subjects.CategoryList[0]?.id,
  })
  return { id: bill_id, flow_type: 2 }
}

async function operate(app: App, operation: string) {
  await app.tap('功能操作')
  await app.tap(operation)
}

test('a clerk’s expenditure is passed with a remark, and the decision withdrawn', async ({ app }) => {
  const bill = await spend(await signInByApi(app.url, 'clerk'))
  await app.signIn()
  await app.open('billDetail', bill)
  await expect(app.text('支出详情')).toBeVisible()
  await app.tap('审核记录')
  await expect(app.text('待审核人员')).toBeVisible()

  await operate(app, '审核通过')
  await app.fill('请输入审核备注', '票据无误')
  await app.answer()
  await app.says('审核账单成功')
  await expect(app.text('票据无误')).toBeVisible()
  await expect(app.text('待审核人员')).toBeHidden()

  await app.tap('撤销审核')
  await app.answer()
  await app.says('撤销成功')
  await expect(app.text('待审核人员')).toBeVisible()
})

test('a deletion holds the page until it has left, and the deleted bill can be restored', async ({ app }) => {
  const bill = await spend(await app.signIn())
  await app.open('billDetail', bill)

  await operate(app, '删除')
  await app.answer()
  await app.says('删除账单成功')
  await expect(app.top.getByRole('button', { name: '功能操作' })).toBeDisabled()
  await app.skip()
  await app.isOn('home')

  await app.open('billDetail', bill)
  await expect(app.text('已删除')).toBeVisible()
  await operate(app, '恢复账单')
  await app.answer()
  await app.says('恢复成功')
  await expect(app.text('已删除')).toBeHidden()
})
