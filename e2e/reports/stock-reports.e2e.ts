import { NETWORK_FAILURE } from '@/app/core/replies'
import { ProjectServiceUrl, StockServiceUrl } from '@/domain/services'
import { expect, test } from '../support/index.ts'
import { figure, lose } from './figures.ts'

test('the best sellers turn round at a second tap, and keep their search', async ({ app }) => {
  const { ok } = await app.signIn()
  await app.open('formManage')
  await app.tap('产品畅销榜')
  await app.isOn('erp_product_sales_rank')
  await app.tap('搜索')
  await app.fill('请输入搜索关键词', '茶')
  await app.pick('请选择来往单位', '绍兴兰亭茶馆')
  const asked = app.browser.waitForRequest((request) => request.postData()?.includes('GetBestSeller') ?? false)
  await app.tap('搜索')
  await expect(app.top).toContainText('搜: 茶、绍兴兰亭茶馆')

  const { payee_id } = (await asked).postDataJSON()
  const search = { keyword: '茶', payee_id, sort_field: 'profit', sort_type: 'desc' } as const
  const { summary, list } = (await ok(StockServiceUrl, { action: 'GetBestSeller', ...search })).data
  const profits = list.map(({ profit }) => String(profit))
  expect(new Set(profits).size).toBeGreaterThan(1)
  await app.tap('利润')
  await expect(figure(app, '按利润')).toHaveText(profits)
  await app.tap('利润')
  await expect(figure(app, '按利润')).toHaveText(profits.toReversed())
  await expect(figure(app, '销售金额')).toHaveText(summary.amount)

  await app.tap('清除搜索')
  await expect(figure(app, '销售金额')).not.toHaveText(summary.amount)
})

test('a ranking follows its key, and an empty search stays in force', async ({ app }) => {
  await app.signIn()
  await app.open('erp_sales_customer_rank')
  const names = app.shown('.figure-table tbody th')
  await expect(names).toHaveText(['1苏州拙园民宿', '2绍兴兰亭茶馆'])
  await app.tap('按销售金额')
  await expect(app.text('客户销售排行')).toBeVisible()
  await app.tap('搜索')
  await app.tap('搜索')
  await expect(app.text('搜:')).toBeVisible()

  await app.tap('搜索')
  await app.pick('请选择来往单位', '绍兴兰亭茶馆')
  await app.tap('搜索')
  await expect(names).toHaveText(['1绍兴兰亭茶馆'])
  await expect(app.text('100.00%')).toBeVisible()
  await expect(figure(app, '客户数')).toHaveText('1')
})

test('product statistics merge the chosen products, and say so if they are not those of the switch just tapped', async ({
  app,
}) => {
  await app.signIn()
  await app.open('erp_product_statistics_report')
  async function add(...names: string[]) {
    await app.tap('添加')
    await app.isOn('commonSelectGoodsFull')
    for (const name of names) await app.tap(name)
    await app.tap('选好了')
    await app.isOn('erp_product_statistics_report')
  }
  await add('安吉白茶')
  await expect(figure(app, '总数量')).toHaveText('20')
  await add('安吉白茶', '西湖龙井')
  await expect(app.top.getByRole('listitem')).toHaveText([/安吉白茶/, /西湖龙井/])
  await app.tap('来往单位')
  await expect(app.shown('.figure-table tbody tr')).toHaveText([/^绍兴兰亭茶馆38/, /^苏州拙园民宿48/])

  const reconnect = await lose(app, 'GetProductStatistics')
  await app.tap('采购')
  await app.says(NETWORK_FAILURE)
  await expect(app.text(/未能更新，以下是之前的数据/)).toBeVisible()
  await expect(figure(app, '总数量')).toHaveText('86')
  await reconnect()
  await app.tap('重新加载')
  await expect(figure(app, '总数量')).not.toHaveText('86')

  await app.tap('移除西湖龙井')
  await app.tap('移除安吉白茶')
  await expect(app.text('暂无统计数据')).toBeVisible()
})

test("a project's page lists its own other orders, and so does the order list's project filter", async ({ app }) => {
  const { ok } = await app.signIn()
  const { ProjectList } = await ok(ProjectServiceUrl, { action: 'GetProjectList' })
  async function openOutbound(project_name: string) {
    const project_id = Number(ProjectList.find((project) => project.project_name === project_name)?.id)
    await app.open('projectStatisticalManage', { project_id, project_name })
    await app.tap('其它出库')
  }
  await openOutbound('企业团购')
  await expect(app.shown('.list-total')).toHaveText('总金额: 280.00')
  await openOutbound('西溪门店升级')
  await expect(app.shown('.list-total')).toHaveText('总金额: 0.00')

  await app.open('erpSalesOrder', { op_type: 3 })
  await expect(app.top.getByRole('article')).toHaveCount(1)
  await app.tap('搜索')
  await app.pick('请选择项目', '西溪门店升级')
  await app.tap('搜索')
  await expect(app.text('暂无数据')).toBeVisible()
})
