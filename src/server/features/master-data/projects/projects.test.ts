import { expect, test } from 'vitest'
import { today } from '@/domain/dates'
import { CategoryServiceUrl, FinanceServiceUrl, ProjectServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'

const server = useTestServer()
const save = { action: 'SaveProject' } as const

test('projects take the place asked for, and the list follows its filters', async () => {
  const owner = await server.register()
  await owner.ok(ProjectServiceUrl, {
    ...save,
    project_name: '春',
    begin_date: '2026-03-01',
    end_date: '2026-05-31',
    status: 2,
  })
  await owner.ok(ProjectServiceUrl, { ...save, project_name: '夏', position: 1, sort_id: 0, begin_date: '2026-06-01' })
  await owner.ok(ProjectServiceUrl, { ...save, project_name: '秋', position: 2, sort_id: 0, is_enabled: 0 })

  for (const [filter, expected] of [
    [{}, '夏,春,秋'],
    [{ is_selector: 1, is_enabled: 1 }, '夏,春'],
    [{ status: 2 }, '春'],
    [{ start_time: '2026-05-01', end_time: '2026-05-31' }, '春,秋'],
    [{ start_time: '2026-07-01', end_time: '2026-07-31' }, '夏,秋'],
  ] as const) {
    const { ProjectList } = await owner.ok(ProjectServiceUrl, { action: 'GetProjectList', ...filter })
    expect(ProjectList.map((row) => row.project_name).join()).toBe(expected)
  }
  const backwards = { ...save, project_name: '冬', begin_date: '2026-12-01', end_date: '2026-11-01' }
  expect(await owner.refused(ProjectServiceUrl, backwards)).toBe('结束时间不能早于开始时间')
})

test('a row counts its staff, and shows its profit only to a role that may see it', async () => {
  const owner = await server.register()
  const viewer = await server.addMember(owner, { grants: { project_list: ['show'] } })
  const employee_ids = JSON.stringify([owner.employeeId, viewer.employeeId, viewer.employeeId])
  const { projectId } = await owner.ok(ProjectServiceUrl, { ...save, project_name: '展会', employee_ids })
  const firstOf = async (category_type: string) =>
    (await owner.ok(CategoryServiceUrl, { action: 'GetCategoryList', category_type })).CategoryList[0]?.id
  const bill = { project_id: projectId, date: today(), paytype_id: await firstOf('paytype') }
  await owner.ok(FinanceServiceUrl, {
    action: 'SaveIncome',
    ...bill,
    amount: 1000,
    category_id: await firstOf('incometype'),
  })
  await owner.ok(FinanceServiceUrl, {
    action: 'SaveExpenditure',
    ...bill,
    amount: 300.5,
    category_id: await firstOf('expendituretype'),
  })

  const list = { action: 'GetProjectList' } as const
  expect((await owner.ok(ProjectServiceUrl, list)).ProjectList).toMatchObject([
    { employee_count: 2, profit_sum: '699.50' },
  ])
  expect((await viewer.ok(ProjectServiceUrl, list)).ProjectList[0]).not.toHaveProperty('profit_sum')
})

test('a budget is set against what was paid, by month, beside what is still owed', async () => {
  const { owner, project: project_id, customer, earn, spend } = await openBooks(server)
  await owner.ok(ProjectServiceUrl, { action: 'SaveBudget', project_id, amount: 5000 })
  await earn({ project_id, amount: 3000 })
  await spend({ project_id, amount: 1000, date: '2025-03-31' })
  await spend({ project_id, amount: 200, date: '2025-04-01' })
  await spend({ project_id, amount: 400, payee_id: customer, is_receivablepayable: 1 })
  await spend({ amount: 77 })
  const deleted = await spend({ project_id, amount: 88 })
  await owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id: deleted, flow_type: 2 })

  for (const [year_month, total_paid, balance] of [
    ['', '1200.00', '3800.00'],
    ['2025-04', '200.00', '4800.00'],
  ]) {
    const { BudgetList } = await owner.ok(ProjectServiceUrl, { action: 'GetBudgetList', year_month })
    expect(BudgetList).toMatchObject([{ amount: '5000.00', total_paid, balance, payable_amount: '400.00' }])
  }
  for (const amount of ['', '-1', '五千']) {
    expect(await owner.refused(ProjectServiceUrl, { action: 'SaveBudget', project_id, amount })).toMatch('预算金额')
  }
  expect(await owner.refused(ProjectServiceUrl, { action: 'DeleteProject', projectId: project_id })).toMatch('已有账单')
})
