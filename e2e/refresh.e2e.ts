import { FinanceServiceUrl, ProjectServiceUrl } from '@/domain/services'
import { DEMO_PHONES, expect, runSql, test, type App } from './support/index.ts'

/** The actions posted from now on. */
function watchRequests(app: App): string[] {
  const actions: string[] = []
  app.browser.on('request', (request) => request.url().endsWith('.ashx') && actions.push(request.postDataJSON().action))
  return actions
}

async function showBills(app: App) {
  await app.open('bill')
  await app.skip(500)
}

async function backTo(app: App, page: Parameters<App['isOn']>[0]) {
  await app.goBack()
  await app.isOn(page)
}

test('what a write leaves out of date is loaded again when it is next seen, and no sooner', async ({ app }) => {
  const api = await app.signIn()
  const cards = app.shown('.list-card')
  const incomes = () => api.ok(FinanceServiceUrl, { action: 'GetBillList', flow_type: 1 })
  const { list, RecordCount } = await incomes()
  const party = list.find((bill) => bill.payee_id > 0)
  if (!party) throw new Error('the demo has no income with a counterparty')
  await showBills(app)

  await test.step('a save on a deep stack asks nothing for the pages it covers', async () => {
    await app.open('receivablePayManage', { flow_type: 12 })
    await app.skip(500)
    await app.tap('宁波海曙便利连锁')
    await app.isOn('receivablePayGroupManage')
    await app.skip(500)
    await cards.first().click()
    await app.isOn('receivePayDetail')
    await app.operate('转为收入')
    await app.isOn('addIncomeBill')
    await app.top.getByRole('textbox').first().fill('7.77')
    await app.pick('请选择支付账户', '工商银行')
    const actions = watchRequests(app)
    await app.withClockStopped(async () => {
      actions.length = 0
      await app.tap(/^保存(账单)?$/)
      await app.says('成功')
      expect(actions).toEqual(['SaveIncome'])
    })
    await app.skip()
    await app.isOn('receivePayDetail')
    await expect.poll(() => actions).toContain('GetBillInfo')
    expect(actions).not.toContain('GetBillList')
    await showBills(app)
    await expect(app.shown('.sums dd').last()).toHaveText(String(Number(RecordCount) + 1))
  })

  await test.step('a counterparty’s new name reaches its bills, which stay scrolled', async () => {
    const scroller = app.shown('.search-list__scroller')
    await scroller.evaluate((view) => view.scrollTo(0, 500))
    await app.open('addCustomer', { customer_id: party.payee_id })
    await app.fill('单位名称', '改了名的商行')
    await app.submit('保存提交')
    await showBills(app)
    await expect(cards.filter({ hasText: '改了名的商行' }).first()).toBeAttached()
    expect(await scroller.evaluate((view) => view.scrollTop)).toBeGreaterThan(400)
  })

  await test.step('the totals follow the setting for waiting bills', async () => {
    await app.tap('流水')
    const totals = app.shown('.sums').first()
    const before = await totals.textContent()
    await app.open('functionFinanceSetManage')
    await app.top.getByLabel('新增待审核账单是否计入余额').getByRole('radio', { checked: false }).click()
    await app.submit('保存')
    await showBills(app)
    await expect(totals).not.toHaveText(String(before))
    await app.turnTo('收入')
  })

  await test.step('a new default sort reorders the whole list', async () => {
    const before = await cards.first().textContent()
    await app.open('defaultSetManage')
    await app.top.locator('.form-row', { hasText: '账单默认排序方式' }).getByText('从旧到新').click()
    await app.submit('保存')
    await showBills(app)
    await expect(cards.first()).not.toHaveText(String(before))
    await expect(cards.first()).toContainText(String((await incomes()).list[0]?.amount))
  })

  await test.step('a project’s profit follows a bill deleted from its flow', async () => {
    const { projectId } = await api.ok(ProjectServiceUrl, { action: 'SaveProject', project_name: '春季展销' })
    const { date, paytype_id, category_id } = party
    const income = { date, paytype_id, category_id, project_id: projectId, amount: 321 }
    await api.ok(FinanceServiceUrl, { action: 'SaveIncome', ...income })
    await app.open('projectManage')
    const project = cards.filter({ hasText: '春季展销' })
    await expect(project).toContainText('项目利润:321.00')
    await project.getByText('财务流水').click()
    await app.isOn('projectFlowManage')
    await cards.first().click()
    await app.operate('删除')
    await app.answer()
    await app.says('删除账单成功')
    await app.skip()
    await app.isOn('projectFlowManage')
    await backTo(app, 'projectManage')
    await expect(project).toContainText('项目利润:0.00')
  })

  await test.step('another book ends the search', async () => {
    await showBills(app)
    await app.tap('搜索')
    await app.pick('请选择支付账户', '工商银行')
    await app.text('搜索').click()
    await expect(app.shown('.search-title')).toContainText('工商银行')
    await app.open('bookManage')
    await app.tap('滨江分店')
    await app.answer('切换该账套')
    await app.says('切换成功')
    await app.skip()
    const asked = app.browser.waitForRequest((request) => request.postData()?.includes('GetBillList') ?? false)
    await showBills(app)
    expect((await asked).postDataJSON().paytype_id).toBeFalsy()
    await expect(app.shown('.search-title')).toHaveCount(0)
  })
})

test('a list that the role may not see says nothing over a successful save', async ({ app, server }) => {
  const messages = () => app.browser.evaluate(() => window.messagesShown)
  await app.signIn('clerk')
  await app.says('正在同步数据')
  // The phone still offers what the role has lost since.
  runSql(
    server,
    `update roles set grants = json_set(grants, '$.income_list', json('["add"]'))
    where id in (select role_id from employees where mobile = ?)`,
    DEMO_PHONES.clerk,
  )
  await showBills(app)
  await app.says('没有该功能权限！请联系管理员')
  await app.open('addIncomeBill')
  await app.fill('金额:', '88')
  await app.pick('请选择支付账户', '现金')
  await app.pick('请选择收入科目', '利息收入')
  await app.tap('保存账单')
  await expect.poll(messages).toEqual(['添加账单成功'])
  await app.skip()
  await showBills(app)
  expect(await messages()).toEqual(['添加账单成功'])
})
