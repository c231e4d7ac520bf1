/*
 * Drives the screens for subjects, counterparties, projects and custom fields through the browser,
 * from adding a record to checking what became of it. Every test signs in first and then builds on
 * its own earlier steps, so a record added near the top is what later lines edit, merge or delete.
 * Forms are mostly left through save, which also proves the landing page, and picker pages through
 * choose, which returns only once the picker is gone.
 */
import type { PageName } from '@/app/platform/routes'
import { FinanceServiceUrl } from '@/domain/services'
import type { App } from '../support/app.ts'
import { expect, test } from '../support/index.ts'

async function save(app: App, button: string, returnsTo: PageName) {
  await app.submit(button)
  await app.isOn(returnsTo)
}

/** Taps a row or button that opens a picker, and then these texts in it. */
async function choose(app: App, opener: string, ...texts: string[]) {
  await app.tap(opener)
  // The picker must be on top before the first text is tapped, since the form below may show the
  // same words. The last text has to be the one that closes the picker: a single choice does so by
  // itself, while the staff list needs 保存 after the name.
  await expect(app.top).toHaveAttribute('data-page', /^commonSelect/)
  for (const text of texts) await app.tap(text)
  await expect(app.top).not.toHaveAttribute('data-page', /^commonSelect/)
}

test('second-level subjects are added in a batch, and one is merged into another', async ({ app }) => {
  await app.signIn()
  await app.open('billClassifyManage', { category_type: 'incometype' })
  // A locator is looked up afresh on each use, so this one still finds the row after the trip to
  // the second level and back.
  const servicesRow = app.top.getByRole('listitem').filter({ hasText: '服务收入' })
  await servicesRow.getByText('二级:0').click()
  await app.isOn('billSecondClassifyManage')
  await app.tap('添加')
  await app.tap('批量新增')
  // A line break and a comma both part the names, giving 甲&1, 乙 and 丙; the ampersand has to
  // survive as text. Merging 甲&1 into 丙 then leaves two, hence 二级:2 at the end.
  await app.fill('科目名称', '甲&1\n乙,丙')
  await save(app, '保存', 'billSecondClassifyManage')

  await app.tap('甲&1')
  await app.tap('合并科目')
  await expect(app.top.getByLabel('待合并科目:')).toHaveText('甲&1')
  await choose(app, '目标科目', '服务收入', '丙')
  await save(app, '保存', 'billSecondClassifyManage')
  await expect(app.top.locator('li strong')).toHaveText(['乙', '丙'])
  await app.goBack()
  await expect(servicesRow).toContainText('二级:2')
})

test('a counterparty keeps its staff, address and terms through an edit, and hands them on in a merge', async ({
  app,
}) => {
  await app.signIn()
  await app.open('customerManage')
  await app.tap('添加')
  await app.fill('单位名称', '甲公司')
  await choose(app, '身份标签', '客户')
  await app.tap('账期信息')
  await app.tap(app.text('固定某一天').first())
  await app.fillAll({ 固定日期: '45', 最小周期: '4000', 固定天数: '4000' })
  await app.tap(app.text('固定某一天').last())
  await app.tap(app.text('固定多少天').first())
  await app.fill('固定天数', '30')
  await app.tap('负责员工')
  await choose(app, '添加成员', '周小川', '保存')
  // Adding the same employee twice must leave one member.
  await choose(app, '添加成员', '周小川', '保存')
  await expect(app.text('成员数量: 1')).toBeVisible()
  await app.tap('配送地址')
  await app.tap('添加配送地址')
  await app.fill('客户名称', '张三')
  await app.fill('客户电话', '13900000000')
  await app.fill('详细地址', '长安街1号')
  // Confirming at once takes the region the picker opens on, which is why the merged address later
  // begins with 北京市北京市东城区.
  await app.tap('请选择配送地址')
  await app.tap('确定')
  await app.tap('保存')
  await app.isOn('addCustomer')
  await save(app, '保存提交', 'customerManage')

  await app.tap('甲公司')
  await app.operate('编辑')
  await expect(app.top.getByLabel('单位名称')).toHaveValue('甲公司')
  await app.fill('联系电话', '05718888')
  await save(app, '保存提交', 'customerDetail')
  await expect(app.text('05718888')).toBeVisible()
  // The edit touched only the phone, so the terms must still hold 30, the figure typed last, and
  // not the earlier 4000.
  await expect(app.top.getByLabel('固定天数').last()).toHaveValue('30')

  await app.operate('合并')
  await choose(app, '目标往来单位', '迅达物流')
  await save(app, '保存', 'customerManage')
  await expect(app.text('甲公司')).toHaveCount(0)
  await app.tap('迅达物流')
  await expect(app.top).toContainText('周小川')
  await expect(app.top).toContainText('北京市北京市东城区长安街1号')
})

test('a project is added, given a budget, edited in its place and deleted', async ({ app }) => {
  await app.signIn()
  await app.open('projectManage')
  await app.tap('添加')
  await app.fill('项目名称', '新仓库')
  await app.tap('最后')
  await app.tap('负责员工')
  await choose(app, '添加成员', '周小川', '保存')
  await save(app, '保存提交', 'projectManage')

  await app.tap('项目预算')
  await app.tap('预算金额:0.00')
  await app.fill('请输入预算金额', '5000')
  await app.answer()
  await expect(app.text('预算金额:5000.00')).toBeVisible()

  await app.tap('新仓库')
  await app.operate('编辑')
  await expect(app.top.getByLabel('项目名称')).toHaveValue('新仓库')
  await app.fill('备注信息', '年底前完工')
  await save(app, '保存提交', 'projectDetail')
  await expect(app.text('年底前完工')).toBeVisible()
  await app.goBack()
  await app.isOn('projectManage')
  await app.tap('项目管理')
  // Added with 最后, the project must still be the last one after the edit.
  await expect(app.top.getByRole('article').last()).toContainText(/新仓库.*共1人负责/)

  await app.tap('新仓库')
  await app.operate('删除')
  await app.answer()
  await app.says('删除成功')
  await app.skip()
  await app.isOn('projectManage')
  await expect(app.text('新仓库')).toHaveCount(0)
})

test('a custom field with options is added, and an option may not hold a comma', async ({ app }) => {
  const api = await app.signIn()
  await app.open('attributeManage', { channel_id: 13 })
  await app.tap('添加')
  await app.fill('属性名称', '催收阶段')
  await app.tap('请选择属性类型')
  await app.tap('下拉单选项')
  await app.tap('确定')
  await app.tap('应收款')
  // A new option goes in at the top, so 单选项1 names a fresh field on each turn. The second text has
  // a comma, which the saved list uses as its separator, and is refused until replaced; the stored
  // order is therefore 未催收,已催收.
  for (const option of ['已催收', '未催,待催']) {
    await app.tap('添加一个单选项')
    await app.fill('单选项1', option)
  }
  await app.tap('保存')
  await app.says('不能包含逗号')
  await app.fill('单选项1', '未催收')
  await save(app, '保存', 'attributeManage')
  await expect(app.top.getByRole('article')).toContainText(['合同编号', '催收阶段'])

  const { AttributeList } = await api.ok(FinanceServiceUrl, { action: 'GetAttributeList', keyword: '催收' })
  expect(AttributeList).toMatchObject([{ item_option: '未催收,已催收', used_modules: '应收款' }])
})
