/*
 * Takes approval requests and work reports through the browser, from designing a template to
 * deciding a request or counting reports. What one step leaves behind, such as a saved template or
 * a filed report, is what the next step opens, so the order within a test matters. The first test
 * also asks the API for the stored answers, to compare them before and after an edit. Another
 * makes chosen requests come back empty once, to see the pages recover.
 */
import { readFileSync } from 'node:fs'
import { WorkflowServiceUrl } from '@/domain/services'
import { expect, test, type App } from '../support/index.ts'

const PICTURE = { name: 'route.png', mimeType: 'image/png', buffer: readFileSync('public/icons/icon-192.png') }
/**
 * The comma in the name has to survive storage, as the detail page is expected to show it
 * unchanged.
 */
const PAPER = { name: '行程,初稿.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') }

const cards = (app: App) => app.shown('.list-card')

async function addField(app: App, type: string, values: Record<string, string> = {}, ...taps: string[]) {
  await app.tap('新增组件')
  // An exact match inside the grid is needed because 文本 is also part of 多行文本, and 日期 of 日期区间.
  await app.top.locator('.action-grid').getByText(type, { exact: true }).click()
  await app.isOn('addReportModuleItem')
  // Taps come before values: 选项2 can be filled only after 添加选项 was tapped.
  for (const text of taps) await app.tap(text)
  await app.fillAll(values)
  await app.tap('保存')
  await app.isOn('addWorkFlowModule')
}

async function pickPeople(app: App, button: string, ...names: string[]) {
  await app.tap(button)
  await app.isOn('commonSelectMultiWorker')
  for (const name of names) await app.tap(name)
  await app.tap('保存')
}

async function pickDay(app: App, row: string) {
  await app.tap(row)
  await app.tap('确定')
  // Two days are picked in a row, so the closing sheet's 确定 must be gone before the next one
  // opens.
  await expect(app.text('确定')).toBeHidden()
}

async function addPicture(app: App) {
  // The first button still offered is used, so two calls in a row fill the single-picture field
  // and then the multi-picture one.
  await app.top.getByLabel('添加图片').first().click()
  await app.chooseFile('从相册选择', PICTURE)
  await expect(app.text('从相册选择')).toBeHidden()
  await expect(app.text('上传中...')).toBeHidden()
}

test('a template is designed, filled with every type of answer, edited and decided', async ({ app }) => {
  const api = await app.signIn()
  await app.open('workFlowModuleList')
  await app.tap('添加模版')
  await app.fill('审批名称', '外出 & 拜访')
  await app.tap('保存提交')
  await app.says('审批模版图标不能为空')
  await app.tap('请选择图标')
  await app.tap('图标5')
  await addField(app, '日期区间', { 控件名称: '外出时间' }, '必选')
  await addField(app, '单选', { 选项1: '送样', 选项2: '收款 100%' }, '添加选项')
  await addField(app, '多选', { 选项1: '地铁', 选项2: '打车' }, '添加选项')
  for (const type of ['文本', '多行文本', '数字', '金额', '日期', '单图', '多图', '文件', '说明文字'])
    await addField(app, type)
  await app.tap('预览')
  await app.isOn('workFlowModulePre')
  await expect(app.text('请选择单选')).toBeVisible()
  await expect(app.text('编辑')).toBeHidden()
  await app.tap('返回')
  await app.turnTo('审批规则')
  await pickPeople(app, '选择员工', '林远舟')
  await app.submit('保存提交')
  await expect(app.shown('.row').filter({ hasText: '外出 & 拜访' })).toContainText('已设审核人')

  await app.open('addWorkFlowContent')
  await app.tap('请选择审批类型')
  await app.tap('外出 & 拜访')
  await app.tap('保存提交')
  await app.says('外出时间不能为空')
  await pickDay(app, '选择开始时间')
  await pickDay(app, '请选择日期')
  await app.pick('请选择单选', '收款 100%')
  await app.tap('请选择多选')
  // Tapped as 打车 then 地铁, the answer is expected below as 地铁，打车, in the order of the template's
  // options.
  for (const text of ['打车', '地铁', '确认']) await app.tap(text)
  await app.isOn('addWorkFlowContent')
  // These positions follow the order in which the fields were added: 文本, 多行文本, 数字, 金额.
  for (const [at, text] of ['云栖酒店', '两行\n文字', '3', '12.50'].entries())
    await app.top.getByPlaceholder('请输入', { exact: true }).nth(at).fill(text)
  await addPicture(app)
  await addPicture(app)
  await app.chooseFile('选择文件', PAPER)
  await expect(app.text('上传成功')).toBeVisible()
  await app.submit('保存提交', '提交成功')

  await app.open('workFlowManage')
  await app.tap('外出 & 拜访')
  await cards(app).click()
  await app.isOn('workFlowDetail')
  for (const text of ['地铁，打车', '收款 100%', PAPER.name, '单人审核']) await expect(app.text(text)).toBeVisible()
  const [row] = (await api.ok(WorkflowServiceUrl, { action: 'GetWorkflowInstanceList', status_1: 3 }))
    .WorkflowInstanceList
  const answers = async () =>
    (await api.ok(WorkflowServiceUrl, { action: 'GetWorkflowInstanceInfo', instance_id: row?.id ?? 0 }))
      .WorkflowInstanceInfo.field_list
  const filed = await answers()
  // Twelve fields were designed and 说明文字 takes no answer, so eleven must be filled; both an empty
  // text and [] count as unanswered.
  expect(filed.filter(({ field_value }) => field_value.length > 0 && field_value !== '[]')).toHaveLength(11)

  await app.operate('编辑')
  await app.isOn('addWorkFlowContent')
  await app.submit('保存提交', '提交成功')
  await app.isOn('workFlowDetail')
  // Resubmitting without a change must give back the same answers, which catches a value lost or
  // altered when the form is filled from a saved request.
  expect(await answers()).toEqual(filed)

  await app.operate('审核驳回')
  await app.fill('请输入审核备注', '改天再去')
  await app.answer()
  await expect(app.text('改天再去')).toBeVisible()
  await app.turnTo('我的留言')
  await app.fill('回复内容', '路线见图')
  await addPicture(app)
  await app.submit('提交回复', '回复成功')
  await expect(app.shown('article')).toContainText('路线见图')
  await expect(app.shown('article img')).toHaveCount(1)
  await app.tap('返回')
  await expect(cards(app)).toContainText(/有留言\s*已驳回/)
})

test('a department approves by groups, and a batch decides the ticked requests', async ({ app }) => {
  await app.signIn()
  await app.open('addWorkFlowModule', { module_id: 0, copy_from_module_id: 2 })
  await app.tap('移除补偿方式')
  await app.turnTo('审批规则')
  for (const text of ['部门审核', '是否开启部门审核:', '分组审核', '销售部']) await app.tap(text)
  await app.isOn('auditProjectSetManage')
  await expect(app.text('抄送人设置')).toBeHidden()
  for (const text of ['选择分组', '财务审核组', '保存']) await app.tap(text)
  await app.isOn('auditProjectSetManage')
  await app.tap('保存提交')
  await expect(app.text('共设置1个审核组')).toBeVisible()
  await app.submit('保存提交')

  await app.open('workFlowManage')
  await expect(app.shown('.menu-row')).toContainText('2')
  await app.tap('待审批')
  // With nothing ticked the batch is refused; after 全选 both waiting requests are rejected at once,
  // taking the list from 2 to none.
  await app.tap('批量通过')
  await app.says('请先选择审批单据')
  await app.tap('全选')
  await app.tap('批量驳回')
  await app.fill('请输入驳回原因（选填）', '年底不批')
  await app.answer()
  await app.says('操作成功')
  await expect(cards(app)).toHaveCount(0)
  await app.tap('返回')
  await expect(app.text('暂无待办')).toBeVisible()
})

test('what a designer or the statistics offer to choose from is asked for again if it did not come', async ({
  app,
  page,
}) => {
  await app.signIn()
  let lost = new Set<string>()
  // delete returns true only while the action is still in the set, so each named request gets one
  // empty reply and its repeat goes through to the server. The handler reads the variable anew on
  // each request, so assigning a new set arms it again.
  await page.route('**/*.ashx', (route) =>
    lost.delete(route.request().postDataJSON().action) ? route.fulfill() : route.continue(),
  )
  for (const [designer, noun, ...toDepartments] of [
    ['addWorkFlowModule', '审批', '审批规则', '部门审核'],
    ['addReportModule', '汇报', '接收员工', '按部门设置'],
  ] as const) {
    lost = new Set(['GetIconList', 'GetDepartmentList'])
    await app.open(designer, { module_id: 0 })
    await app.fill(`${noun}名称`, '外出')
    await app.tap('请选择图标')
    await app.tap('重新加载')
    await app.tap('图标5')
    await expect(app.text('请选择图标')).toBeHidden()
    for (const text of toDepartments) await app.tap(text)
    // A failed load must not pass for an empty list, so no text starting with 暂无 may show.
    await expect(app.text(/^暂无/)).toBeHidden()
    await app.tap('重新加载')
    await expect(app.text('销售部')).toBeVisible()
    await app.turnTo(`${noun}内容`)
    await expect(app.top.getByLabel(`${noun}名称`)).toHaveValue('外出')
  }

  lost = new Set(['GetReportModuleList'])
  await app.open('reportStatistics')
  // No 重新加载 is tapped this time: opening the choice has to ask again by itself.
  await app.pick('请选择汇报模块', '周报')
  await expect(app.text('周报')).toBeVisible()
})

test('a report is written, read by its receiver and counted', async ({ app }) => {
  await app.signIn('clerk')
  await app.open('reportManage')
  await app.tap('汇报统计')
  await app.says('汇报统计,没有该功能权限！请联系管理员')
  await app.tap('周报')
  await expect(app.text('留:1')).toBeVisible()
  await app.tap('添加')
  await app.fill('本周完成', '签下两单')
  await app.pick('请选择整体进度', '提前')
  await app.fill('下周计划', '发货')
  await app.submit('保存提交')
  await expect(cards(app)).toHaveCount(3)

  await app.signIn()
  await app.open('reportManage')
  // The badge is looked up anew on each check, so the same locator serves before and after: three
  // unread, then two once one report has been opened.
  const badge = app.shown('.menu-tile').filter({ hasText: '周报' }).locator('.count')
  await expect(badge).toHaveText('3')
  await app.tap('周报')
  await app.turnTo('我收到的')
  await cards(app).first().click()
  await expect(app.text('签下两单')).toBeVisible()
  await app.tap('返回')
  await expect(app.text('未读')).toHaveCount(2)
  await app.tap('返回')
  await expect(badge).toHaveText('2')

  await app.tap('汇报统计')
  await app.pick('请选择汇报模块', '周报')
  await app.tap('开始统计')
  // The three weekly reports split into one each of 正常, 提前 and 延期; 提前 is the one the clerk just
  // wrote.
  await expect(app.shown('.detail-section').last()).toContainText(/周小川.*3\s*周报.*1\s*正常.*1\s*提前.*1\s*延期/)
})
