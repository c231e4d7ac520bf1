import { today } from '@/domain/dates'
import { FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { expect, firstOf, holdBack, test, type App } from './support/index.ts'

/** Loses the replies to what the gesture posts, or to one `action` of it. The back end carries the requests out. */
async function loseReplies(app: App, action: string | undefined, gesture: () => Promise<void>) {
  await app.browser.route('**/*.ashx', async (route) => {
    if (action && route.request().postDataJSON().action !== action) return route.continue()
    await route.fetch()
    await route.abort()
  })
  await gesture()
  for (let attempt = 0; attempt < 6; attempt++) await app.skip(5000)
  await app.browser.unroute('**/*.ashx')
  // The browser and the failover have reported the lost requests.
  app.faults.length = 0
}

test('a save whose reply was lost is booked once, and asks before it sends other fields', async ({ app }) => {
  const api = await app.signIn()
  const amounts = async () => {
    const { list } = await api.ok(FinanceServiceUrl, { action: 'GetBillList', flow_type: 1, keyword: '丢失的回复' })
    return list.map(({ amount }) => Number(amount)).toSorted((a, b) => a - b)
  }
  const openForm = async () => {
    await app.open('addIncomeBill')
    await app.fillAll({ '金额:': '100', 详细事项: '丢失的回复' })
    await app.pick('请选择支付账户', '现金')
    await app.pick('请选择收入科目', '利息收入')
  }
  await app.open('bill')
  await openForm()

  await loseReplies(app, 'SaveIncome', () => app.tap('保存账单'))
  await app.submit('保存账单', '添加账单成功')
  expect(await amounts()).toEqual([100])

  await openForm()
  await loseReplies(app, 'SaveIncome', () => app.tap('保存账单'))
  await app.fill('金额:', '101')
  await app.tap('保存账单')
  await expect(app.browser.getByRole('dialog')).toContainText(
    '上次提交没有收到回复，可能已经保存成功。确定再次提交吗？',
  )
  await app.answer('取消')
  expect(await amounts()).toEqual([100, 100])
  await app.tap('保存账单')
  await app.answer()
  await app.says('添加账单成功')
  expect(await amounts()).toEqual([100, 100, 101])
})

test('whoever leaves a save that hangs can go on, and is told how it ended', async ({ app, page }) => {
  const api = await app.signIn()
  await api.ok(UserServiceUrl, {
    action: 'SaveBookSetting',
    is_duplicate_bill_judgment: 1,
    duplicate_bill_judgment: '[0]',
  })
  for (const outcome of ['添加账单成功', '存在重复账单']) {
    await app.open('addIncomeBill')
    await app.fill('金额:', '4321.09')
    await app.pick('请选择支付账户', '现金')
    await app.pick('请选择收入科目', '利息收入')
    const { held } = await holdBack(page, '**/FinanceService.ashx')
    await app.text('保存账单').click()
    const request = await held
    await page.goBack()
    // Not through `app`, which would wait for the reply.
    await page.getByRole('navigation', { name: '主导航' }).getByText('收支').click()
    await expect(app.top).toHaveAttribute('data-page', 'bill')
    await request.continue()
    await app.says(outcome)
    // While the message can be read, the app would ask before it saves the same again.
    await app.skip()
  }
})

test('a detail page says that its figures are old if they could not be loaded again after a write', async ({ app }) => {
  const api = await app.signIn()
  const [model] = (await api.ok(FinanceServiceUrl, { action: 'GetBillList', flow_type: 12 })).list
  const { payee_id, category_id } = (
    await api.ok(FinanceServiceUrl, { action: 'GetBillInfo', bill_id: Number(model?.id) })
  ).info
  const debt = { action: 'SaveReceivable', amount: 1000, date: today(), payee_id, category_id } as const
  await app.open('receivePayDetail', { id: (await api.ok(FinanceServiceUrl, debt)).bill_id, flow_type: 12 })
  await app.operate('转为收入')
  await app.fill('金额:', '300')
  await app.pick('支付账户', '现金')
  await loseReplies(app, undefined, () => app.tap('保存账单'))
  await loseReplies(app, undefined, () => app.goBack())
  await expect(app.text(/未能更新，以下是之前的数据/)).toBeVisible()
  await app.tap('重新加载')
  await expect(app.text('700.00')).toBeVisible()
  await expect(app.text(/未能更新，以下是之前的数据/)).toBeHidden()
})

test('a form that was opened before a colleague’s save does not undo it, and keeps what was typed', async ({ app }) => {
  const api = await app.signIn()
  const facts = {
    date: today(),
    paytype_id: await firstOf(api, 'paytype'),
    category_id: await firstOf(api, 'incometype'),
  }
  const { bill_id } = await api.ok(FinanceServiceUrl, { action: 'SaveIncome', amount: 100, ...facts })
  await app.open('addIncomeBill', { id: bill_id })
  await api.ok(FinanceServiceUrl, { action: 'SaveIncome', bill_id, amount: 1000, ...facts })
  await app.fill('详细事项', '补充说明')
  await app.tap('保存账单')
  await app.says('该记录已被修改，请重新打开后再编辑')
  await expect(app.top.getByLabel('详细事项')).toHaveValue('补充说明')

  await app.goBack()
  await app.open('addIncomeBill', { id: bill_id })
  await app.fill('详细事项', '补充说明')
  await app.submit('保存账单', '更新账单成功')
  const { info } = await api.ok(FinanceServiceUrl, { action: 'GetBillInfo', bill_id })
  expect(info).toMatchObject({ amount: '1000.00', remark: '补充说明' })
})

test('the stock settings change a sharing only as their user did, who can also take back a lost save', async ({
  app,
}) => {
  const api = await app.signIn()
  const sharing = async () =>
    (await api.ok(UserServiceUrl, { action: 'GetBookSetting' })).BookSetting.product_share_zt_list_2.length
  expect(await sharing()).toBeGreaterThan(0)
  await app.open('functionErpSetManage')
  await api.ok(UserServiceUrl, { action: 'SaveBookSetting', product_share_zt_list_2: '[]' })
  await app.submit('保存')
  expect(await sharing()).toBe(0)

  await app.open('functionErpSetManage')
  await app.turnTo('产品共享')
  for (const text of ['我分享的', '添加账套', '滨江分店', '保存']) await app.tap(text)
  await loseReplies(app, 'SaveBookSetting', () => app.tap('保存'))
  expect(await sharing()).toBe(1)
  await app.tap(/^删除/)
  await app.submit('保存')
  expect(await sharing()).toBe(0)
})
