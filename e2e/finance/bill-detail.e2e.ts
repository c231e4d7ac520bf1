import sharp from 'sharp'
import { CategoryServiceUrl, FinanceServiceUrl } from '@/domain/services'
import { today } from '@/domain/dates'
import { signInByApi, type Api } from '../support/api.ts'
import type { App } from '../support/app.ts'
import { expect, test } from '../support/index.ts'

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

test('a clerk’s expenditure is passed with a remark, withdrawn, rejected and put back', async ({ app }) => {
  const bill = await spend(await signInByApi(app.url, 'clerk'))
  await app.signIn()
  await app.open('billDetail', bill)
  await expect(app.text('支出详情')).toBeVisible()
  await app.tap('审核记录')
  await expect(app.text('待审核人员')).toBeVisible()

  await app.operate('审核通过')
  await app.fill('请输入审核备注', '票据无误')
  await app.answer()
  await app.says('审核账单成功')
  await expect(app.text('票据无误')).toBeVisible()
  await expect(app.text('待审核人员')).toBeHidden()

  await app.open('doneAuditManage')
  await expect(app.top.locator('.list-card').first()).toContainText(/(?=.*200\.00)(?=.*通过)/s)
  await app.open('billDetail', bill)
  await app.tap('审核记录')
  await app.tap('撤销审核')
  await app.answer()
  await app.says('撤销成功')
  await expect(app.text('待审核人员')).toBeVisible()

  await app.operate('审核驳回')
  await app.answer()
  await app.says('审核账单成功')
  await expect(app.text('驳回')).toBeVisible()
  await app.operate('变更状态')
  await app.answer()
  await app.says('变更状态成功')
  await expect(app.text('待审核人员')).toBeVisible()
  await app.tap('操作日志')
  await expect(app.top.locator('.log-item')).toHaveCount(5)
})

async function confirm(app: App, operation: string, success: string) {
  await app.operate(operation)
  await app.answer()
  await app.says(success)
}

test('part of a receivable becomes an income, which is deleted, restored and at last purged', async ({ app }) => {
  const api = await app.signIn()
  const { CustomerList } = await api.ok(FinanceServiceUrl, { action: 'GetCustomerList', keyword: '青禾网店散客' })
  const subjects = await api.ok(CategoryServiceUrl, { action: 'GetCategoryList', category_type: 'incometype' })
  const { bill_id } = await api.ok(FinanceServiceUrl, {
    action: 'SaveReceivable',
    amount: '1000',
    date: today(),
    payee_id: CustomerList[0]?.id,
    category_id: subjects.CategoryList[0]?.id,
  })
  const debt = { id: bill_id, flow_type: 12 }
  const remaining = app.top.locator('.label-value-row', { hasText: '剩余金额:' })
  const cash = async () => {
    const { balance } = await api.ok(FinanceServiceUrl, { action: 'GetListStatistics', list_type: 1, is_total_flow: 1 })
    return Number(balance)
  }
  const before = await cash()

  async function deleteIncome() {
    await app.tap('关联数据')
    await app.tap('400.00')
    await app.isOn('billDetail')
    await app.tap('关联数据')
    await expect(app.text('关联应收款')).toBeVisible()
    await app.operate('删除')
    await app.withClockStopped(async () => {
      await app.answer()
      await app.says('删除账单成功')
      await expect(app.top.getByRole('button', { name: '功能操作' })).toBeDisabled()
    })
    await app.skip()
    await app.isOn('receivePayDetail')
    await expect(remaining).toContainText('1000.00')
    expect(await cash()).toBe(before)
  }

  await app.open('receivePayDetail', debt)
  await app.operate('转为收入')
  await app.isOn('addIncomeBill')
  await app.top.getByRole('textbox').first().fill('400')
  await app.tap('请选择支付账户')
  await app.tap('工商银行')
  await app.tap(/^保存(账单)?$/)
  await app.says('成功')
  await app.skip()
  await app.isOn('receivePayDetail')
  await expect(remaining).toContainText('600.00')
  expect(await cash()).toBeCloseTo(before + 400)
  await deleteIncome()

  await app.open('billRecycleManage')
  await app.tap('400.00')
  await expect(app.text('已删除')).toBeVisible()
  await confirm(app, '恢复账单', '恢复成功')
  await expect(app.text('已删除')).toBeHidden()
  await app.goBack()
  await app.isOn('billRecycleManage')
  await expect(app.text('400.00')).toBeHidden()

  await app.open('receivePayDetail', debt)
  await expect(remaining).toContainText('600.00')
  await deleteIncome()
  await app.open('billRecycleManage')
  await app.tap('清空回收站')
  await app.answer()
  await app.says('回收站已清空')
  await expect(app.text('暂无数据')).toBeVisible()
})

test('a picture and a PDF added in an edit can be opened, and the picture is in the poster', async ({ app }) => {
  const red = { r: 255, g: 0, b: 0 }
  const buffer = await sharp({ create: { width: 400, height: 200, channels: 3, background: red } })
    .png()
    .toBuffer()
  async function downloadOf(button: string) {
    const download = app.browser.waitForEvent('download')
    await app.tap(button)
    return download
  }

  await app.open('billDetail', await spend(await app.signIn()))
  await app.operate('编辑')
  await app.isOn('addSpendBill')
  await app.tap('添加图片')
  await app.chooseFile('从相册选择', { name: '收据.png', mimeType: 'image/png', buffer })
  await app.chooseFile('选择文件', { name: '合同.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') })
  await app.tap(/^保存(账单)?$/)
  await app.says('成功')
  await app.skip()
  await app.isOn('billDetail')
  expect((await downloadOf('合同.pdf')).suggestedFilename()).toBe('合同.pdf')

  await app.tap('分享')
  const poster = sharp(await (await downloadOf('下载图片')).path())
  const { width, height } = await poster.metadata()
  expect(width).toBe(1200)
  const aboveSignature = poster.extract({ left: width / 2, top: height - 500, width: 1, height: 1 })
  const [r = 0, g, b] = await aboveSignature.raw().toBuffer()
  expect([r > 250, g, b]).toEqual([true, 0, 0])
  await app.tap('取消')

  await app.tap('查看图片1')
  await expect(app.browser.locator('.van-image-preview img')).toBeVisible()
})
