import { expect, test } from 'vitest'
import { VERDICT } from '@/domain/audit'
import { M_FLOW_TYPE, M_STATISTICS_TYPE } from '@/domain/codes'
import { CategoryServiceUrl, FinanceServiceUrl } from '@/domain/services'
import type { RequestOf } from '@/protocol/declare'
import type { reimbursementActions } from '@/protocol/finance/reimbursements'
import { departmentRecords } from '@/server/db/master-records'
import type { Member } from '@/server/demo'
import { useTestServer } from '@/server/testing'
import { openBooks, type ClaimFields } from '@/server/testing/books'

const server = useTestServer()

type ListFields = RequestOf<typeof reimbursementActions.GetReimbursementList>

async function openClaims() {
  const books = await openBooks(server)
  const { owner } = books
  const list = (fields: ListFields = {}, by: Member = owner) =>
    by.ok(FinanceServiceUrl, { action: 'GetReimbursementList', ...fields })
  return {
    ...books,
    lines: (...lines: ClaimFields[]) => ({
      multi_accounting_list: JSON.stringify(lines.map((line) => ({ category_id: books.subject('办公费用'), ...line }))),
    }),
    pay: (relation_id: number, amount: number) => books.spend({ relation_type: 2, relation_id, amount }),
    detail: async (reimbursementId: number) =>
      (await owner.ok(FinanceServiceUrl, { action: 'GetReimbursementInfo', reimbursementId })).reimbursementInfo,
    listed: async (fields?: ListFields, by?: Member) =>
      (await list(fields, by)).reimbursementList.map(({ id, amount }) => [id, amount]),
    /** Claimed, unpaid, paid. */
    async sums(fields: ListFields = {}, list_type: 4 | 41 = M_STATISTICS_TYPE.GetReimbursementList) {
      const totals = await owner.ok(FinanceServiceUrl, { action: 'GetListStatistics', list_type, ...fields })
      return [totals.total_amount, totals.total_unaudit_amount, totals.total_audited_amount]
    },
  }
}

test('a claim is owed from its entry, payable once approved, and open again when its payment is deleted', async () => {
  const books = await openClaims()
  const { owner } = books
  await books.requireAudit(M_FLOW_TYPE.Declare)
  books.configure({ to_audit_balance_counted: 1 })
  const reimbursementId = await books.claim({ amount: 200 })
  const payment = books.expenditure({ relation_type: 2, relation_id: reimbursementId })
  expect(await books.sums()).toEqual(['200.00', '200.00', '0.00'])
  expect(await owner.refused(FinanceServiceUrl, payment)).toBe('该报销单尚未通过审核')

  await owner.ok(FinanceServiceUrl, {
    action: 'AuditReimbursement',
    reimbursementId,
    auditType: VERDICT.Pass,
    remark: '同意',
  })
  await books.pay(reimbursementId, 50)
  expect(await books.detail(reimbursementId)).toMatchObject({
    status_cn: '部分报销',
    audit_status: 3,
    done_list: [{ remark: '同意' }],
    action_list: { transfer_expenditure: '1', change_status: '0' },
  })

  const bill_id = await books.pay(reimbursementId, 150)
  expect([await books.sums(), books.balanceOf(books.cash)]).toEqual([['200.00', '0.00', '200.00'], '-200.00'])
  expect((await books.info(bill_id)).relation_reimbursement?.id).toBe(reimbursementId)
  expect(await books.detail(reimbursementId)).toMatchObject({
    status: 3,
    relation_expenditure_list: [{ amount: '50.00' }, { amount: '150.00' }],
    action_list: { transfer_expenditure: '0' },
  })

  await owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id })
  expect(await books.sums()).toEqual(['200.00', '150.00', '50.00'])
  expect((await books.detail(reimbursementId)).relation_expenditure_list).toHaveLength(1)

  books.configure({ to_audit_balance_counted: 0 })
  await books.requireAudit(M_FLOW_TYPE.Expenditure)
  await books.pay(reimbursementId, 30)
  const payments = await books.totals({ flow_type: M_FLOW_TYPE.Expenditure, relation_type: 2 })
  expect([payments.TotalAmount, await books.sums()]).toEqual(['50.00', ['200.00', '150.00', '50.00']])
})

test('the total of several lines is worked out afresh, and an edit leaves nothing of the former lines', async () => {
  const books = await openClaims()
  const project_id = books.project
  const reimbursementId = await books.claim(books.lines({ amount: 120.5, project_id }, { amount: 79.5, project_id }))
  expect(await books.detail(reimbursementId)).toMatchObject({ amount: '200.00', amount_balance: '200.00', project_id })

  await books.claim({ reimbursementId, ...books.lines({ amount: 30 }) })
  expect(await books.detail(reimbursementId)).toMatchObject({
    amount_balance: '30.00',
    project_id: 0,
    multi_accounting_list: [{ amount_balance: '30.00', project_id: 0 }],
  })
})

test('lists and totals agree: by payment, by line, by claimant and within data rights', async () => {
  const books = await openClaims()
  const clerk = await server.addMember(books.owner, {
    grants: { reimbursement_list: ['show'] },
    dataRights: { reimbursement: ['sponsor_self_ctrl'] },
  })
  const paid = await books.claim({ amount: 40, employee_id: clerk.employeeId })
  await books.pay(paid, 40)
  const { id: department_id } = departmentRecords.insert(books.owner.book, { name: '销售部' })
  const lines = books.lines({ amount: 10, project_id: books.project }, { amount: 20 })
  const mixed = await books.claim({ ...lines, department_id })
  await books.requireAudit(M_FLOW_TYPE.Declare)
  const [waiting, rejected] = [await books.claim({ amount: 5 }), await books.claim({ amount: 900 })]
  await books.owner.ok(FinanceServiceUrl, {
    action: 'AuditReimbursement',
    reimbursementId: rejected,
    auditType: VERDICT.Reject,
  })

  expect(await books.listed({ status: 0 })).toEqual([
    [waiting, '5.00'],
    [mixed, '30.00'],
  ])
  expect(await books.detail(rejected)).toMatchObject({ amount: '900.00', amount_balance: '0.00' })
  expect(await books.listed({ status: 1 })).toEqual([[paid, '40.00']])
  expect(await books.listed({ audit_status: 0, status: 0 })).toEqual([[mixed, '30.00']])
  expect(await books.listed({ project_id: books.project })).toEqual([[mixed, '10.00']])
  expect(await books.listed({ department_id })).toEqual([[mixed, '30.00']])
  expect(await books.listed({ department_id, project_id: books.project })).toEqual([[mixed, '10.00']])
  expect(await books.listed({}, clerk)).toEqual([[paid, '40.00']])
  expect(await books.sums({ project_id: books.project })).toEqual(['10.00', '10.00', '0.00'])
  expect(await books.sums({ department_id })).toEqual(['30.00', '30.00', '0.00'])
  expect(await books.sums()).toEqual(['75.00', '35.00', '40.00'])
  expect(await books.sums({}, 41)).toEqual(['75.00', '35.00', '40.00'])
  expect(await books.sums({ keyword: '查无此人' }, 41)).toEqual(['0.00', '0.00', '0.00'])

  const { EmployeeList } = await books.owner.ok(FinanceServiceUrl, { action: 'GetReimbursementEmployeeList' })
  expect(EmployeeList).toMatchObject([
    { employee_id: books.owner.employeeId, total_unaudit_amount: '35.00' },
    { employee_id: clerk.employeeId, total_unaudit_amount: '0.00' },
  ])
})

test('what cannot be saved', async () => {
  const books = await openClaims()
  const [paid, unpaid] = [await books.claim(), await books.claim()]
  await books.pay(paid, 1)
  const refusals: [ClaimFields, string][] = [
    [{ amount: -5 }, '报销金额必须大于0'],
    [{ employee_id: 0 }, '报销员工不能为空'],
    [{ category_id: books.subject('销售收入') }, '科目不存在'],
    [books.lines({ amount: 1 }, { amount: 0 }), '第2笔报销金额必须大于0'],
    [books.lines({ amount: 1, category_id: '' }), '第1笔支出科目不能为空'],
    [{ reimbursementId: paid }, '该报销单已转支出，请先删除关联的支出'],
    [{ reimbursementId: unpaid, ...books.lines({ amount: 1 }) }, '单笔报销与多笔报销不能互相修改'],
  ]
  for (const [fields, message] of refusals) {
    expect(await books.owner.refused(FinanceServiceUrl, books.reimbursement(fields))).toBe(message)
  }
})

test('a deleted claim frees its subject, and its deleted payment cannot come back', async () => {
  const books = await openClaims()
  const { owner } = books
  const remove = (reimbursementId: number) => ({ action: 'DeleteReimbursement', reimbursementId }) as const
  const paid = await books.claim()
  const bill_id = await books.pay(paid, 100)
  expect(await owner.refused(FinanceServiceUrl, remove(paid))).toContain('已转支出')
  await owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id })
  await owner.ok(FinanceServiceUrl, remove(paid))
  expect(await owner.refused(FinanceServiceUrl, { action: 'RestoreBill', bill_id })).toContain('已删除')

  const subject = { category_type: 'expendituretype', category_name: '加班餐费' }
  const { category_id } = await owner.ok(CategoryServiceUrl, { action: 'SaveCategory', ...subject })
  await owner.ok(FinanceServiceUrl, remove(await books.claim(books.lines({ amount: 1, category_id }))))
  await owner.ok(CategoryServiceUrl, { action: 'DeleteCategory', category_type: subject.category_type, category_id })
  expect(await books.listed()).toEqual([])
})
