/** A company's first day, without the demo and without a typed address: every page is reached by taps from a tab. */
import { codeInOutbox } from '@/server/testing/sms'
import { expect, switchOnPrinter, test, type App } from './support/index.ts'

// Starting without demo data lets the totals below be worked out from this test's own entries
// alone.
test.use({ settings: { DEMO: 'off' } })

/**
 * The name is never typed when registering; it is what the new company calls its first account,
 * and later pickers find the owner by it.
 */
const OWNER = { phone: '13700000001', password: 'first-one', name: '管理员' }
const CLERK_PHONE = '13700000002'

/**
 * Clicks on this locator work only while one card is shown, because Playwright refuses to click
 * when several elements match.
 */
const cards = (app: App) => app.shown('.list-card')

async function tapAll(app: App, ...texts: string[]) {
  for (const text of texts) await app.tap(text)
}

async function pickAll(app: App, choices: Record<string, string>) {
  for (const [row, name] of Object.entries(choices)) await app.pick(row, name)
}

/** Does something that ends with another page on top, and waits for that page. */
async function leaveBy(app: App, act: () => Promise<void>) {
  // The entry is read before acting; read afterwards it could already be the new page's, and the
  // wait for a change would never succeed.
  const entry = String(await app.top.getAttribute('data-entry'))
  await act()
  await expect(app.top).not.toHaveAttribute('data-entry', entry)
  await app.settle()
}

const back = (app: App) => leaveBy(app, () => app.tap('返回'))
const save = (app: App, button = '保存', message?: string) => leaveBy(app, () => app.submit(button, message))

/** Goes back to the tabs, and on from one of them. */
async function go(app: App, tab: string, ...path: string[]) {
  const bar = app.top.getByRole('navigation', { name: '主导航' })
  // The bar is sought inside whatever page is on top at that moment, so it counts zero until a tab
  // page is reached. count() does not wait by itself, so the loop relies on back having waited for
  // the page to settle.
  while ((await bar.count()) === 0) await back(app)
  await bar.getByText(tab, { exact: true }).click()
  for (const text of path) await leaveBy(app, () => app.tap(text))
}

/** Expects each label to be followed by its figure. */
async function shows(app: App, figures: Record<string, string>) {
  for (const [label, figure] of Object.entries(figures)) {
    // Up to eight characters may stand between label and figure, but no digit or minus: 余额 -38.16
    // does not pass for 38.16. The lookahead stops a longer number from matching, so 0 is not
    // found in 0.00. Labels go into the pattern unescaped and must hold no special characters.
    const pair = new RegExp(`${label}[^\\d-]{0,8}${figure.replace('.', '\\.')}(?![\\d.])`)
    await expect(app.top).toContainText(pair, { useInnerText: true })
  }
}

async function chooseGoods(app: App, quantities: Record<string, string>) {
  await app.tap('选择商品')
  for (const [name, quantity] of Object.entries(quantities)) {
    await app.shown('.goods-row').filter({ hasText: name }).getByLabel('数量', { exact: true }).click()
    await app.fill('请输入数量', quantity)
    await app.answer('保存')
  }
  await leaveBy(app, () => app.tap('选好了'))
}

/**
 * The subject row is passed in because its label changes with the trade: 支出分类 when buying, 收入分类
 * when selling and also for a refund, which therefore lowers income.
 */
async function settleInCash(app: App, amounts: Record<string, string>, subject: Record<string, string>) {
  await app.fillAll(amounts)
  await pickAll(app, { 请选择支付账户: '现金', ...subject, 经手人: OWNER.name })
  await save(app)
}

async function startMoving(app: App, direction: '入库' | '出库') {
  await leaveBy(app, () => cards(app).getByRole('button', { name: direction }).click())
  await app.pick(`${direction}仓库`, '默认仓库')
}

async function moveSerials(app: App, opener: string, ...codes: string[]) {
  await leaveBy(app, () => app.tap(opener))
  // The confirm button carries the number of ticked codes, 确定(2) for N1 and N2, so a missed tick
  // fails here. Two saves follow: the first returns from the serial page, the second books the
  // movement.
  await tapAll(app, '选择序列号', ...codes, `确定(${codes.length})`)
  await expect(app.text('选择未使用序列号')).toBeHidden()
  await leaveBy(app, () => app.tap('保存'))
  await save(app)
}

async function signOut(app: App) {
  await go(app, '我的', '设置中心')
  await app.tap('退出当前账号')
  await leaveBy(app, () => app.answer())
  await app.tap('我已阅读并同意')
}

test('a new company trades for a day, and its tabs, lists and reports agree', async ({ app, page, server }) => {
  async function askForCode(phone: string) {
    await app.tap('获取验证码')
    // Waiting for the countdown keeps the outbox from being read before the request for a code has
    // been taken.
    await expect(app.text(/^倒计时/)).toBeVisible()
    return codeInOutbox(server.dataFolder, phone)
  }

  await test.step('register, and enter counterparties, a unit and a warehouse', async () => {
    await page.goto(app.url)
    await app.tap('免费注册》')
    await app.fillAll({ '请输入企业名称(可以为别名)': '云杉工作室', 请输入您登录的手机号: OWNER.phone })
    // The phone is filled in a separate call before this one, because the code is requested while
    // this argument is being built.
    await app.fillAll({ 请输入验证码: await askForCode(OWNER.phone), '请输入密码(不能小于6位)': OWNER.password })
    await app.tap('我已阅读并同意')
    await save(app, '提交', '注册成功')

    for (const [name, kind] of Object.entries({ 青山茶馆: '客户', 永康电器厂: '供应商' })) {
      await go(app, '首页', '来往单位', '添加')
      await app.fill('单位名称', name)
      await app.pick('请选择身份标签', kind)
      await save(app, '保存提交')
    }
    await go(app, '库存', '产品单位', '添加')
    await app.fill('单位名称', '罐')
    await save(app)
    await go(app, '库存', '仓库管理', '添加')
    await app.fill('仓库名称', '门店仓')
    await save(app)
  })

  await test.step('goods with specs, and goods with serial numbers', async () => {
    // The category is made from inside the product form: saving it returns to the category list,
    // and tapping it there goes back to the form with the choice made.
    await go(app, '库存', '产品管理', '添加', '产品分类', '添加')
    await app.tap('添加一级分类')
    await app.top.getByPlaceholder('一级分类名称').first().fill('茶与茶具')
    await save(app, '保存分类')
    await leaveBy(app, () => app.tap('茶与茶具'))
    await app.fill('产品名称', '龙井')
    await app.pick('产品单位', '罐')
    await tapAll(app, '规格/价格', '多规格', '新增规格')
    await app.fillAll({ 请输入规格名称: '等级', 请输入规格项名称: '特级' })
    await app.tap('新增规格项')
    await app.fill('请输入规格项名称', '一级')
    await leaveBy(app, () => app.tap('保存信息'))
    for (const [button, price] of Object.entries({ 批量设置销售价: '99.99', 批量设置采购价: '33.33' })) {
      await app.tap(button)
      await app.fill('请输入价格', price)
      await app.tap('应用')
      await leaveBy(app, () => app.tap('保存信息'))
    }
    await save(app, '保存提交')

    await app.tap('添加')
    await app.fill('产品名称', '煮茶器')
    // 默认分类 and 套 are not created in this test; like 默认仓库 and 现金 they have to come with a new
    // company.
    await pickAll(app, { 产品分类: '默认分类', 产品单位: '套' })
    await tapAll(app, '启用', '规格/价格')
    await app.fillAll({ 请输入规格名称: '1.2升', 产品售价: '459', 销售税率: '13', 采购价格: '280', 采购税率: '13' })
    await save(app, '保存提交')
  })

  await test.step('buy, pay a part and take in', async () => {
    await go(app, '库存', '采购进货', '添加')
    await app.pick('来往单位', '永康电器厂')
    await chooseGoods(app, { 煮茶器: '3', 特级: '10', 一级: '7' })
    await save(app, '保存并财务处理')
    await settleInCash(app, { '本次实付:': '1000' }, { 支出分类: '采购支出' })
    // 煮茶器 costs 3 × 280 plus 13% tax, 949.20; the two grades of tea 17 × 33.33, 566.61; together
    // 1515.81. Paying 1000 leaves the 515.81 that is checked as payable at the end.
    await shows(app, { 总金额: '1515.81', 未执行金额: '0.00' })

    await go(app, '库存', '产品入库')
    await startMoving(app, '入库')
    await tapAll(app, '录入序列号', '批量添加')
    await app.fill('请输入序列号', 'N1,N2,N3')
    await app.tap('保存')
    // The dialog and the page under it both have a 保存, so the dialog must be gone before the next
    // tap.
    await expect(app.text('批量添加序列号')).toBeHidden()
    await leaveBy(app, () => app.tap('保存'))
    await save(app)
    await shows(app, { 待入库总数: '0' })
  })

  await test.step('sell, ship, print and collect', async () => {
    await go(app, '库存', '销售出货', '添加')
    await app.pick('来往单位', '青山茶馆')
    await chooseGoods(app, { 煮茶器: '2', 特级: '6' })
    await app.fill('运费金额', '12')
    await save(app, '保存并财务处理')
    await settleInCash(app, { '本次实收:': '500' }, { 收入分类: '销售收入' })

    const printer = await switchOnPrinter(app)
    await cards(app).click()
    await app.operate('打印')
    await tapAll(app, '请选择打印机', '模拟打印机')
    await app.says('打印机已连接')
    await back(app)
    await app.operate('打印')
    await app.says('打印完成')
    const [receipt = []] = await printer.receipts()
    // Freight of 12.00 on top of 2 × 459 × 1.13 = 1037.34 and 6 × 99.99 = 599.94 makes 1649.28.
    // The empty default for the receipt turns a missing printout into a failed match instead of a
    // crash.
    expect(receipt.map(({ text }) => text).join()).toMatch(
      /青山茶馆.*1037\.34.*599\.94.*运费：12\.00.*1649\.28.*云杉工作室/,
    )

    await go(app, '库存', '产品出库')
    await startMoving(app, '出库')
    await moveSerials(app, '选择序列号', 'N1', 'N2')

    await go(app, '首页', '应收管理', '青山茶馆')
    await cards(app).click()
    await leaveBy(app, () => app.operate('转为收入'))
    // 1649.28 less 500 collected at the sale and 849.28 here leaves the 300.00 expected below.
    await app.fill('金额:', '849.28')
    await app.pick('请选择支付账户', '现金')
    await save(app, '保存账单', '成功')
    await back(app)
    await shows(app, { 期末余额: '300.00' })
  })

  await test.step('take a return, count and transfer', async () => {
    await go(app, '库存', '销售退货', '添加', '青山茶馆')
    // One click on each line returns one 煮茶器 at 518.67 and one 特级 at 99.99; with the freight
    // emptied that is 618.66. Refunding 400 takes the other 218.66 off what the customer owes,
    // from 300.00 down to 81.34.
    for (const more of await app.top.getByLabel('增加退货数量').all()) await more.click()
    await app.fill('运费金额', '')
    await save(app, '保存并财务处理')
    await settleInCash(app, { '本次实退:': '400' }, { 收入分类: '销售收入' })
    await go(app, '库存', '产品入库')
    await app.tap('退货入库')
    await startMoving(app, '入库')
    await moveSerials(app, '录入序列号', 'N1')

    await go(app, '库存', '库存盘点', '添加')
    await pickAll(app, { 请选择盘点仓库: '默认仓库', 请选择盘点人: OWNER.name })
    // Seven were bought and none sold, so counting six takes one out of stock.
    await chooseGoods(app, { 一级: '6' })
    await save(app, '保存信息')
    await cards(app).click()
    await app.operate('过账')
    await app.answer()
    await app.says('过账成功')

    await go(app, '库存', '库存调拨', '添加')
    await pickAll(app, { 请选择调出仓库: '默认仓库', 请选择调入仓库: '门店仓', 请选择调拨人: OWNER.name })
    await chooseGoods(app, { 特级: '2' })
    await save(app, '保存信息')
    await leaveBy(app, () => cards(app).click())
    // The number is read before leaving, to prove that the stock-out page belongs to the same
    // order.
    const number = await app.text(/^\d{10}$/).innerText()
    await leaveBy(app, () => app.operate('出库'))
    await shows(app, { 订单编号: number })
    await save(app)
  })

  await test.step('take a custom order, and depreciate an asset', async () => {
    await go(app, '功能', '定制销售', '模版管理', '添加')
    await app.fill('模版名称', '礼盒')
    await app.tap('添加模版属性')
    await app.fill('属性名称', '款式')
    await tapAll(app, '文本', '确定')
    await save(app, '保存模版')
    await go(app, '功能', '定制销售', '销售订单', '添加')
    await app.pick('请选择来往单位', '青山茶馆')
    await tapAll(app, '请选择订单日期', '确定', '新增一行产品')
    await app.fillAll({ 款式: '中秋', 总金额: '888.88' })
    await app.tap('确定')
    await save(app, '保存并财务处理')
    await settleInCash(app, { '本次实收:': '88.88' }, { 收入分类: '销售收入' })
    await back(app)
    await shows(app, { 销售订单: '888.88' })

    await go(app, '功能', '资产管理', '资产管理', '添加')
    await app.fillAll({ 请输入资产名称: '炒茶机', 请输入原值: '3600' })
    await app.pick('资产类别', '机器设备')
    await app.turnTo('折旧设置')
    await app.tap('开启后可以手动计提折旧')
    // 3600 over 36 months gives the 100.00 of 折旧费 in the profit report.
    await app.top.getByLabel('预期使用月数').fill('36')
    await app.pick('折旧分类', '折旧费')
    await save(app, '保 存')
    await go(app, '功能', '资产管理', '计提折旧')
    await tapAll(app, '全选', '计提折旧')
    await app.answer()
    await app.says('计提成功')
  })

  await test.step('whatever counts the same thing agrees', async () => {
    // Cash is 500 + 849.28 + 88.88 taken in, less 1000 paid and 400 refunded. The receivable is
    // the 81.34 left after the return plus the 800.00 still open on the custom order.
    const [cash, receivable, payable] = ['38.16', '881.34', '515.81']
    // Income is the cash figure without the 1000 spent; net sales are 1649.28 − 618.66, with the
    // custom order left out. The margin sets net sales against untaxed cost: 280 + 5 × 33.33 =
    // 446.65, and 1030.62 − 446.65 = 583.97.
    const [income, netSales, bought, returned, margin] = ['1038.16', '1030.62', '1515.81', '618.66', '583.97']
    const report = (name: string) => ['功能', '报表管理', name] as const
    // The tuple type demands at least a tab, so each path can be spread into go. Stock: 20 bought,
    // 2 returned and 2 transferred in make 24; 8 sold, 1 short in the count and 2 transferred out
    // make 11; the 13 left are worth 2 × 280 + 11 × 33.33 = 926.63. Profit: 1038.16 + 881.34 −
    // 1000 − 515.81 − 100 = 303.69.
    const places: [path: readonly [string, ...string[]], figures: Record<string, string>][] = [
      [['首页'], { 实时余额: cash, 本月收入: income, 应收款: receivable, 应付款: payable }],
      [['财务'], { 应收管理: receivable, 应付管理: payable }],
      [['财务', '支付账户'], { 余额: cash }],
      [['财务', '应收管理'], { 期末余额: receivable }],
      [['收支'], { 总金额: income }],
      [['库存'], { 销售出货: '1649.28', 销售退货: returned, 采购进货: bought }],
      [['库存', '产品管理'], { 产品库存: '13' }],
      [['库存', '库存余额'], { 剩余总库存: '13', 库存总额: '926.63' }],
      [['库存', '库存流水'], { 入库合计: '24', 出库合计: '11' }],
      [['库存', '订单提成'], { 利润总额: margin }],
      [report('收支报表'), { 收入账单: income, 账单结余: cash, 应收款: receivable, 应付款: payable }],
      [report('资金报表'), { 收入合计: income, 期末余额: cash }],
      [report('利润报表'), { 总利润: '303.69', 收入类别: income, 折旧费: '100.00', 应收款类别: receivable }],
      [report('应收账龄表'), { 欠款总额: receivable }],
      [report('销售客户榜'), { 销售总金额: netSales, 利润: margin }],
      [report('产品采购榜'), { 采购金额: bought }],
      [report('销售退货表'), { 退货金额: returned }],
      // The one less the other is the stock balance.
      [report('产品入库汇总'), { 数量: '24', 金额: '1786.60' }],
      [report('产品出库汇总'), { 数量: '11', 金额: '859.97' }],
    ]
    for (const [path, figures] of places) {
      await go(app, ...path)
      await shows(app, figures)
    }
  })

  await test.step('a new employee files a request and a report, which reach the owner', async () => {
    await go(app, '功能', '员工管理', '员工列表', '添加')
    await app.fillAll({ 员工姓名: '小周', 手机号码: CLERK_PHONE })
    await app.tap('登录管理系统:')
    await app.pick('请选择角色', '员工')
    await save(app, '保存提交')
    // The owner is entered as approver and as report receiver here, which the 待审批 and 我收到的 checks
    // further down depend on.
    for (const [hub, templates, tab, button] of [
      ['OA审批', '审批模版', '审批规则', '选择员工'],
      ['汇报管理', '汇报模版', '接收员工', '添加成员'],
    ] as const) {
      await go(app, '功能', hub, templates)
      await app.text('添加').first().click()
      await tapAll(app, tab, button, OWNER.name, '保存')
      await app.submit('保存提交')
      await expect(app.text('添加模版')).toBeVisible()
    }

    await signOut(app)
    await app.tap('短信登录')
    await app.fill('请输入手机号码', CLERK_PHONE)
    await app.fill('输入手机验证码', await askForCode(CLERK_PHONE))
    await save(app, '登 录', '登录成功')
    await go(app, '功能', 'OA审批', '请假', '添加')
    await app.pick('请选择请假类型', '事假')
    await tapAll(app, '选择开始时间', '确定')
    await app.top.getByPlaceholder('请输入', { exact: true }).first().fill('1')
    await app.fill('请输入', '搬家')
    await save(app, '保存提交', '提交成功')
    await go(app, '功能', '汇报管理', '日报', '添加')
    await app.fill('今日完成', '盘点')
    await save(app, '保存提交')

    await signOut(app)
    await app.fillAll({ 请输入手机号码: OWNER.phone, 请输入账号密码: OWNER.password })
    await save(app, '登 录', '登录成功')
    await go(app, '功能', 'OA审批', '待审批', '小周')
    await app.operate('审核通过')
    await app.answer()
    await expect(app.text('已通过')).toBeVisible()
    await back(app)
    await expect(cards(app)).toHaveCount(0)
    await go(app, '功能', '汇报管理', '日报')
    await tapAll(app, '我收到的', '小周的日报')
    await expect(app.text('盘点')).toBeVisible()
  })
})
