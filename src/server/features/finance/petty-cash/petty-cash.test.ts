import { expect, test } from 'vitest'
import { VERDICT } from '@/domain/audit'
import { AUDIT_STATUS, M_FLOW_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import type { CustomFieldParams } from '@/protocol/company/custom-fields'
import { useTestServer, type Member } from '@/server/testing'
import { openBooks } from '@/server/testing/books'
import { issueRequest, returnRequest } from '@/server/testing/petty-cash'
import { saved } from '@/server/testing/write-offs'

const server = useTestServer()
const ISSUES = { flow_type: M_FLOW_TYPE.PettyCash, category_ids: 3 }

test('a return pays back its issue, and an edit changes neither what it is nor what it paid', async () => {
  const books = await openBooks(server)
  const colleague = await server.addMember(books.owner)
  const issue = await saved(books, issueRequest(books, 1000, { charge_amount: 2 }))
  const bill_id = await saved(books, returnRequest(books, [[issue, 400]]))
  const edit = (fields: Record<string, string | number>) =>
    returnRequest(books, [], { bill_id, amount: 400, ...fields })
  await saved(books, edit({ remark: '改备注' }))

  const cases = [
    [edit({ op_type: 1 }), '不能修改账单的类别'],
    [edit({ amount: 500 }), '不能修改金额'],
    [edit({ employee_id: colleague.employeeId }), '不属于该来往单位或员工'],
    [returnRequest(books, [[issue, 601]]), '剩余金额'],
    [returnRequest(books, [[issue, 100]], { amount: 200 }), '合计与金额不一致'],
    [returnRequest(books, [], { amount: 100 }), '请选择要核销的账单'],
    [issueRequest(books, 399, { bill_id: issue }), '金额不能小于已核销的金额'],
    [issueRequest(books, -1), '必须大于0'],
    [issueRequest(books, 1, { employee_id: 0 }), '员工不能为空'],
    [issueRequest(books, 1, { paytype_id: 0 }), '支付账户不能为空'],
  ] as const
  for (const [request, message] of cases) {
    expect((await books.owner.send(FinanceServiceUrl, request)).ReturnMessage).toContain(message)
  }

  expect(books.balanceOf(books.cash)).toBe('-602.00')
  expect(await books.info(issue)).toMatchObject({ relation_pettch_cash: [{ id: bill_id, amount: '400.00' }] })
  expect(await books.info(bill_id)).toMatchObject({
    category_name: '归还备用金',
    remark: '改备注',
    relation_pettch_cash: [{ id: issue, hg_amount: '400.00', amount_balance: '600.00' }],
  })
})

test('the holders, their total and the totals of the issues agree, and leave out what was rejected', async () => {
  const books = await openBooks(server)
  const { owner } = books
  const squared = { employee_id: (await server.addMember(owner)).employeeId }
  const issue = await saved(books, issueRequest(books, 500))
  await saved(books, issueRequest(books, '120.50'))
  await saved(books, returnRequest(books, [[await saved(books, issueRequest(books, 80, squared)), 80]], squared))
  await books.requireAudit(M_FLOW_TYPE.PettyCash)
  const bill_id = await saved(books, issueRequest(books, 9000))
  await owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: VERDICT.Reject })
  await saved(books, returnRequest(books, [[issue, 7]]))

  const amounts = async (is_selector: 0 | 1) => {
    const { EmployeeList } = await owner.ok(FinanceServiceUrl, { action: 'GetPettyCashEmployeeList', is_selector })
    return EmployeeList.map((holder) => holder.torepaid_amount)
  }
  const total = async (keyword: string) =>
    (await owner.ok(FinanceServiceUrl, { action: 'GetListStatistics', list_type: 5, keyword })).total_torepaid_amount
  expect([await amounts(0), await amounts(1)]).toEqual([['620.50', '0.00'], ['620.50']])
  expect([await total(''), await total('无此人')]).toEqual(['620.50', '0.00'])
  expect(await books.totals(ISSUES)).toMatchObject({
    TotalAmount: '700.50',
    total_repayment_amount: '80.00',
    total_torepaid_amount: '620.50',
  })
  const uses = { flow_type: M_FLOW_TYPE.PettyCash, category_ids: '4,5' }
  expect(await books.totals(uses)).toMatchObject({ RecordCount: 2, TotalAmount: '80.00' })
  expect(await books.totals({ ...uses, status: AUDIT_STATUS.Pending })).toMatchObject({ TotalAmount: '7.00' })
})

test('someone who sees only what they handle sees and returns the petty cash that they hold, and cannot undo it', async () => {
  const books = await openBooks(server)
  const ownOnly = {
    grants: { pettycash_list: ['show', 'view', 'add', 'edit', 'delete', 'changestatus'] },
    dataRights: { pettyCash: ['sponsor_self_ctrl'] },
  } satisfies Parameters<typeof server.addMember>[1]
  const [holder, colleague] = [
    await server.addMember(books.owner, ownOnly),
    await server.addMember(books.owner, ownOnly),
  ]
  const { employeeId: employee_id } = holder
  const issue = await saved(books, issueRequest(books, 1000, { employee_id }))
  const deleted = await saved(books, issueRequest(books, 5, { employee_id }))
  await books.owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id: deleted })
  await books.requireAudit(M_FLOW_TYPE.PettyCash)
  const passed = await saved(books, issueRequest(books, 20, { employee_id }))
  await books.owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id: passed, auditType: VERDICT.Pass })

  const message = async (request: { action: string; bill_id?: number }) =>
    (await holder.send(FinanceServiceUrl, request)).ReturnMessage
  expect(await message(returnRequest(books, [[issue, 400]], { employee_id }))).toBe('操作成功')
  const seen = async (member: Member) => (await books.list(ISSUES, member)).list.map(({ id }) => id)
  expect([await seen(holder), await seen(colleague)]).toEqual([[passed, issue], []])
  for (const request of [
    issueRequest(books, 400, { bill_id: issue, employee_id }),
    { action: 'DeleteBill', bill_id: issue },
    { action: 'BillChangeStatus', bill_id: passed },
  ])
    expect(await message(request)).toContain('自己领用')
  expect(await message({ action: 'RestoreBill', bill_id: deleted })).toContain('不存在')

  const handled = await saved(books, issueRequest(books, 30, { employee_id, sponsor_id: employee_id }))
  expect(await message({ action: 'DeleteBill', bill_id: handled })).toBe('操作成功')
})

test('a rejected application is neither in the total nor waiting for money', async () => {
  const { owner, requireAudit } = await openBooks(server)
  await requireAudit(M_FLOW_TYPE.ApplyPettyCash)
  await owner.ok(FinanceServiceUrl, { action: 'SaveFundApply', money: 30 })
  const { applyId } = await owner.ok(FinanceServiceUrl, { action: 'SaveFundApply', money: 900 })
  await owner.ok(FinanceServiceUrl, { action: 'AuditFundApply', applyId, auditType: VERDICT.Reject })

  const action = 'GetFundApplyList'
  expect(await owner.ok(FinanceServiceUrl, { action })).toMatchObject({
    FundApplyList: [{ receive_status_cn: '' }, { receive_status_cn: '待转账' }],
    TotalMoney: '30.00',
  })
  expect(await owner.ok(FinanceServiceUrl, { action, receive_status: 1 })).toMatchObject({ RecordCount: 1 })
})

test('a deleted application frees its unique number, which the issue of another may have as well', async () => {
  const books = await openBooks(server)
  const { owner } = books
  const field = { field_title: '单号', control_type: 'single-text', is_unique: 1, show_in_loan: 1 } as const
  const { field_id } = await owner.ok(FinanceServiceUrl, { action: 'SaveAttribute', ...field })
  const number: CustomFieldParams = { [`attr_${field_id}`]: 'A1' }
  const file = () => owner.ok(FinanceServiceUrl, { action: 'SaveFundApply', money: 30, ...number })
  const { applyId } = await file()
  await owner.ok(FinanceServiceUrl, { action: 'DeleteFundApply', applyId })
  const { applyId: relation_id } = await file()
  await saved(books, issueRequest(books, 30, { relation_id, ...number }))
})

test('an application is granted, paid once, confirmed by its applicant, and open again without its issue', async () => {
  const books = await openBooks(server)
  const { owner } = books
  const applicant = await server.addMember(owner, { grants: { pettycash_list: ['show', 'view', 'add'] } })
  await books.requireAudit(M_FLOW_TYPE.ApplyPettyCash)
  const { applyId } = await applicant.ok(FinanceServiceUrl, { action: 'SaveFundApply', money: 1000 })
  const conversion = (amount: number) => issueRequest(books, amount, { relation_id: applyId })
  const refusal = async (request: object) => (await owner.send(FinanceServiceUrl, request)).ReturnMessage
  async function expectStatus(expected: number) {
    for (const receive_status of [1, 2, 3] as const) {
      const list = await owner.ok(FinanceServiceUrl, { action: 'GetFundApplyList', receive_status })
      expect(list).toMatchObject(
        receive_status === expected
          ? { FundApplyList: [{ receive_status }], TotalMoney: '1000.00' }
          : { FundApplyList: [], TotalMoney: '0.00' },
      )
    }
  }

  expect(await refusal(conversion(1000))).toContain('尚未通过审核')
  await owner.ok(FinanceServiceUrl, { action: 'AuditFundApply', applyId, auditType: VERDICT.Pass, remark: '同意' })
  expect(await refusal(conversion(1001))).toContain('与申请金额一致')
  const dollar = { currency_name: '美元', currency_short: 'USD', currency_symbol: '$', exchange_rate: '7.1' }
  const { currency_id } = await owner.ok(FinanceServiceUrl, { action: 'SaveCurrency', ...dollar })
  const { paytype_id } = await owner.ok(FinanceServiceUrl, { action: 'SavePayType', paytype_name: '外汇', currency_id })
  expect(await refusal({ ...conversion(1000), paytype_id })).toContain('外币账户')
  const bill_id = await saved(books, conversion(1000))
  await saved(books, issueRequest(books, 1000, { bill_id, remark: '改备注' }))
  await expectStatus(2)
  for (const request of [
    conversion(1000),
    { action: 'FundApplyChangeStatus', applyId },
    { action: 'AuditRevoke', bill_id: applyId, audit_type: M_FLOW_TYPE.ApplyPettyCash },
  ]) {
    expect(await refusal(request)).toContain('已转为备用金')
  }

  expect(await refusal({ action: 'ReceiveFund', applyId })).toContain('只有申请人')
  await applicant.ok(FinanceServiceUrl, { action: 'ReceiveFund', applyId })
  await expectStatus(3)
  expect((await owner.ok(FinanceServiceUrl, { action: 'GetFundApplyInfo', applyId })).FundApplyInfo).toMatchObject({
    employee_id: applicant.employeeId,
    relation_pettycash: { id: bill_id },
    done_list: [{ remark: '同意', is_audit_revoke: 0 }],
  })

  await owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id })
  await expectStatus(1)
  await saved(books, conversion(1000))
  await expectStatus(2)
  expect(await refusal({ action: 'RestoreBill', bill_id })).toContain('已转为备用金')
  expect(books.balanceOf(books.cash)).toBe('-1000.00')
})
