import { M_FLOW_TYPE } from '@/domain/codes'
import { EmployeeServiceUrl, FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { expect, signInByApi, test, type Api, type App } from '../support/index.ts'

async function pick(app: App, button: string, ...names: string[]) {
  const opener = await app.top.getAttribute('data-entry')
  await app.tap(button)
  await expect(app.top).toHaveAttribute('data-page', /commonSelectMulti/)
  for (const name of names) await app.tap(name)
  await app.tap(/^保存|^确定/)
  await expect(app.top).toHaveAttribute('data-entry', String(opener))
}

/** The demo audits no income, so these are the only income bills in any inbox. */
async function earn(api: Api, amount: string, department_id?: number) {
  const { list } = await api.ok(FinanceServiceUrl, { action: 'GetBillList', flow_type: M_FLOW_TYPE.Income })
  const { info } = await api.ok(FinanceServiceUrl, { action: 'GetBillInfo', bill_id: Number(list[0]?.id) })
  const { date, paytype_id, category_id, category_id2 } = info
  await api.ok(FinanceServiceUrl, {
    action: 'SaveIncome',
    date,
    paytype_id,
    category_id,
    category_id2,
    amount,
    department_id,
  })
}

async function waiting(api: Api) {
  const { TodoList } = await api.ok(UserServiceUrl, { action: 'GetTodoList', audit_type: M_FLOW_TYPE.Income })
  return TodoList.map((row) => row.amount)
}

test('a group and a flow set on the pages route bills, which the inbox then rejects together', async ({ app }) => {
  const owner = await app.signIn('owner')
  const [bookkeeper, clerk] = [await signInByApi(app.url, 'bookkeeper'), await signInByApi(app.url, 'clerk')]

  await app.open('workerGroupManage')
  await app.tap('添加')
  await app.isOn('addWorkerGroup')
  await app.tap('保存')
  await app.says('分组名称不能为空')
  await app.fill('分组名称', '销售审核组')
  await pick(app, '添加成员', '林远舟', '沈静')
  await app.submit('保存')
  await expect(app.text('销售审核组')).toBeVisible()

  await app.open('auditSetManage')
  await app.tap('收入')
  await expect(app.text('收入设置')).toBeVisible()
  await app.tap('多人审核')
  await pick(app, '选择员工', '沈静', '周小川')
  await pick(app, '选择员工', '沈静')
  await app.tap('上移')
  await expect(app.top.locator('ol strong')).toHaveText(['周小川', '沈静'])
  await app.tap('部门项目审核')
  await app.tap('是否开启部门/项目审核:')
  await app.tap('是否单独设置:')
  await app.tap('销售部')
  await app.isOn('auditProjectSetManage')
  await app.tap('分组审核')
  await pick(app, '选择分组', '销售审核组')
  await app.tap('抄送人设置')
  await pick(app, '选择员工', '林远舟')
  await app.tap('保存提交')
  await expect(app.text('共设置1个审核组')).toBeVisible()
  await app.submit('保存提交')
  await expect(app.top.locator('.list-card').first()).toContainText('部门审核')

  const { DepartmentList } = await owner.ok(EmployeeServiceUrl, { action: 'GetDepartmentList' })
  const sales = DepartmentList.find((row) => row.department_name === '销售部')?.id
  await earn(owner, '100.10', sales)
  await earn(owner, '200.20', sales)
  await earn(owner, '300')
  expect([await waiting(bookkeeper), await waiting(clerk)]).toEqual([['200.20', '100.10'], ['300.00']])

  const { RecordCount } = await owner.ok(UserServiceUrl, { action: 'GetTodoList' })
  await app.open('toDoManage')
  await app.tap('待审核')
  await expect(app.text(`(共${RecordCount}条)`)).toBeVisible()
  await app.tap('驳回')
  await app.says('请选择要审核的数据')
  await app.tap('100.10')
  await app.tap('200.20')
  await expect(app.text('300.3')).toBeVisible()
  await app.tap('驳回')
  await app.fill('请输入审核备注', '缺少合同')
  await app.answer()
  await expect(app.text(`(共${RecordCount - 2}条)`)).toBeVisible()
  await expect(app.text('0条')).toBeVisible()
  expect(await waiting(bookkeeper)).toEqual([])
  await app.tap('已审核')
  await expect(app.text('缺少合同')).toHaveCount(2)
  await app.goBack()
  await expect(app.text(`待办: ${RecordCount - 2}`).first()).toBeVisible()

  await app.open('doneAuditManage')
  await app.tap('审核驳回')
  await expect(app.text('缺少合同')).toHaveCount(2)
  await app.tap('200.20')
  await app.isOn('billDetail')
  await expect(app.text('审核驳回').first()).toBeVisible()

  await app.open('noticeManage')
  await app.tap('抄送：收入审核驳回')
  await expect(app.text(/审核备注：缺少合同/)).toBeVisible()
  await app.goBack()
  await app.tap('全部已读')
  await app.answer()
  await app.says('设置成功')
  await app.settle()
  await expect(app.text('未读')).toHaveCount(0)
})

test('a bill that was edited after the approver read it is shown anew instead of being passed', async ({ app }) => {
  const owner = await app.signIn('owner')
  const { TodoList } = await owner.ok(UserServiceUrl, { action: 'GetTodoList', audit_type: M_FLOW_TYPE.Expenditure })
  const read = async (bill_id: number) => (await owner.ok(FinanceServiceUrl, { action: 'GetBillInfo', bill_id })).info
  const { date, paytype_id, category_id } = await read(Number(TodoList[0]?.target_id))
  const bill = { action: 'SaveExpenditure', date, paytype_id, category_id } as const
  const { bill_id } = await owner.ok(FinanceServiceUrl, { ...bill, amount: '50.03' })
  const editTo = (amount: string) => owner.ok(FinanceServiceUrl, { ...bill, bill_id, amount })

  await app.open('toAuditManage')
  await app.tap('50.03')
  await editTo('50000.01')
  await app.tap('通过')
  await app.answer()
  await app.says(/已被修改，请重新查看后再审核/)
  await expect(app.text('50000.01')).toBeVisible()
  await expect(app.text('0条')).toBeVisible()

  await app.open('billDetail', { id: bill_id, flow_type: M_FLOW_TYPE.Expenditure })
  await app.operate('审核通过')
  await editTo('60000.02')
  await app.answer()
  await app.says(/60000.02.*已被修改/)
  await expect(app.text('60000.02').first()).toBeVisible()
  expect((await read(bill_id)).done_list).toEqual([])
  await app.operate('审核通过')
  await app.answer()
  await app.says('审核账单成功')
})
