/** Opens the menu's entries, and each tab behind them, in a role that may show their module and do nothing else. */
import { AREA_GROUPS } from '@/app/core/menu/area-groups'
import { FINANCE_GROUPS } from '@/app/core/menu/finance-groups'
import type { MenuGroup } from '@/app/core/menu/menu-item'
import { STOCK_GROUPS } from '@/app/core/menu/stock-groups'
import { expect, runSql, test, type App } from './support/index.ts'

const GROUPS: MenuGroup[] = [FINANCE_GROUPS, STOCK_GROUPS, AREA_GROUPS].flatMap((groups) => Object.values(groups))
/** The bill tab is there for everybody, and shows what the role may list. */
const BILL_TAB = (['income_list', 'expenditure_list', 'total_flow'] as const).map((module) => ({
  module,
  page: 'bill' as const,
  query: undefined,
}))
const ENTRIES = [...GROUPS.flatMap(({ items }) => items), ...BILL_TAB]
const MODULES = [...new Set(ENTRIES.map(({ module }) => module))]
const SHARES = 4

/** Notes each request that the back end refuses for want of a right, with the page that sent it. */
function watchRefusals({ browser, top }: App): string[] {
  const refusals: string[] = []
  browser.on('response', async (response) => {
    if (!response.url().endsWith('.ashx')) return
    const reply = await response.text().catch(() => '')
    if (!reply.includes('没有该功能权限')) return
    const { action } = response.request().postDataJSON()
    refusals.push(`${action} on ${await top.getAttribute('data-page')}`)
  })
  return refusals
}

for (let share = 0; share < SHARES; share++) {
  test(`whoever may only show a module is refused nothing on its pages (${share + 1} of ${SHARES})`, async ({
    app,
    server,
  }) => {
    const refusals = watchRefusals(app)
    for (const module of MODULES.filter((_, index) => index % SHARES === share)) {
      const grants = module ? { [module]: ['show'] } : {}
      runSql(server, `update roles set grants = ? where name = '员工'`, JSON.stringify(grants))
      await app.signIn('clerk')
      for (const { page, query } of ENTRIES.filter((entry) => entry.module === module)) {
        await app.open(page, query)
        for (const tab of await app.top.getByRole('tab', { selected: false }).all()) {
          await tab.dispatchEvent('click')
          await app.settle()
        }
      }
      expect.soft(refusals.splice(0), module).toEqual([])
    }
  })
}

test('the hub of custom orders opens only what the role may read', async ({ app, server }) => {
  const refusals = watchRefusals(app)
  const PRODUCTS = ['customGoodsManage', 'customGoodsTemplateManage', 'erpGoodsClassify']
  for (const [grants, pages] of [
    [{}, []],
    [{ order_list1: ['show'] }, ['customOrderList']],
    [{ order_list3: ['show', 'add'] }, ['customOrderMergeList', ...PRODUCTS]],
    [{ product_template: ['show'] }, PRODUCTS],
  ] as const) {
    runSql(server, `update roles set grants = ? where name = '员工'`, JSON.stringify(grants))
    await app.signIn('clerk')
    await app.open('customOrderManage')
    const opened = []
    for (const name of ['销售订单', '采购订单', '销售采购订单', '产品管理', '模版管理', '分类管理']) {
      await app.tap(name)
      const page = await app.top.getAttribute('data-page')
      if (page === 'customOrderManage') continue
      opened.push(page)
      await app.goBack()
    }
    expect.soft(opened).toEqual(pages)
  }
  expect(refusals).toEqual([])
})
