/** Three holders of petty cash, and the bookkeeper's applications, one at each stage of its way. */
import { VERDICT, type Verdict } from '@/domain/audit'
import { M_EXP_RELATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { PETTY_CASH_OPERATION } from '@/domain/petty-cash'
import { FinanceServiceUrl } from '@/domain/services'
import { employees } from '@/server/db/tables/access'
import { accounts, categories, counterparties } from '@/server/db/tables/master-data'
import { auditAlone, demoStep, type Demo } from '@/server/demo'

interface Entry {
  employee_id: number
  amount: number
  age: number
  remark: string
}

function billOf({ bookkeeper, daysAgo }: Demo, { age, ...entry }: Entry) {
  return { ...entry, date: daysAgo(age), sponsor_id: bookkeeper.employeeId }
}

function paymentOf(demo: Demo, entry: Entry) {
  return { action: 'SavePettyCash', ...billOf(demo, entry), paytype_id: demo.idOf(accounts, '工商银行') } as const
}

async function issue(demo: Demo, entry: Entry, more: { relation_id?: number; charge_amount?: number } = {}) {
  const request = { ...paymentOf(demo, entry), op_type: PETTY_CASH_OPERATION.Issue, ...more }
  return (await demo.bookkeeper.ok(FinanceServiceUrl, request)).bill_id
}

async function giveBack(demo: Demo, issueId: number, entry: Entry) {
  await demo.bookkeeper.ok(FinanceServiceUrl, {
    ...paymentOf(demo, entry),
    op_type: PETTY_CASH_OPERATION.Return,
    cancellation_ids: issueId,
    cancellation_amount: entry.amount,
  })
}

async function payCarrier(demo: Demo, issueId: number, entry: Entry) {
  const { bookkeeper, owner, idOf } = demo
  const { employee_id, ...bill } = billOf(demo, entry)
  const debt = { ...bill, payee_id: idOf(counterparties, '迅达物流'), category_id: idOf(categories, '物流运费') }
  const payable = await bookkeeper.ok(FinanceServiceUrl, { action: 'SavePayable', ...debt })
  const { bill_id } = await bookkeeper.ok(FinanceServiceUrl, {
    action: 'PayDebt',
    ...debt,
    is_petty_cash_offset: 1,
    employee_id,
    cancellation_ids: payable.bill_id,
    cancellation_amount: entry.amount,
    cancellation_ids2: issueId,
    cancellation_amount2: entry.amount,
  })
  await owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: VERDICT.Pass })
}

async function payClaim(demo: Demo, entry: Entry) {
  const { bookkeeper, owner, idOf } = demo
  const { employee_id, sponsor_id, ...bill } = billOf(demo, entry)
  const expense = { ...bill, category_id: idOf(categories, '业务招待') }
  const claim = { action: 'SaveReimbursement', ...expense, employee_id } as const
  const { reimbursementId } = await bookkeeper.ok(FinanceServiceUrl, claim)
  await owner.ok(FinanceServiceUrl, { action: 'AuditReimbursement', reimbursementId, auditType: VERDICT.Pass })
  const { bill_id } = await bookkeeper.ok(FinanceServiceUrl, {
    action: 'SaveExpenditure',
    ...expense,
    sponsor_id,
    relation_type: M_EXP_RELATION_TYPE.Reimbursement,
    relation_id: reimbursementId,
    is_petty_cash_offset: 1,
  })
  await owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: VERDICT.Pass })
}

async function holdPettyCash(demo: Demo) {
  const buyer = { employee_id: demo.idOf(employees, '许婉婷') }
  const purchases = await issue(demo, { ...buyer, amount: 5000, age: 48, remark: '产地采购零星开支' })
  await payCarrier(demo, purchases, { ...buyer, amount: 860, age: 29, remark: '样品加急运费' })
  await giveBack(demo, purchases, { ...buyer, amount: 1500, age: 16, remark: '采购结束，退回部分' })

  const steward = { employee_id: demo.idOf(employees, '赵立峰') }
  const supplies = await issue(demo, { ...steward, amount: 800, age: 70, remark: '办公室搬迁杂费' })
  await giveBack(demo, supplies, { ...steward, amount: 800, age: 62, remark: '未动用，全额退回' })

  const seller = { employee_id: demo.clerk.employeeId }
  await issue(demo, { ...seller, amount: 3000, age: 25, remark: '宁波客户拜访差旅' }, { charge_amount: 2 })
  await payClaim(demo, { ...seller, amount: 745, age: 20, remark: '宁波客户晚宴' })
}

async function applyForPettyCash(demo: Demo) {
  const { bookkeeper, owner } = demo
  const file = async (money: number, remark: string) =>
    (await bookkeeper.ok(FinanceServiceUrl, { action: 'SaveFundApply', money, remark })).applyId
  async function decided(money: number, purpose: string, auditType: Verdict = VERDICT.Pass, remark = '同意') {
    const applyId = await file(money, purpose)
    await owner.ok(FinanceServiceUrl, { action: 'AuditFundApply', applyId, auditType, remark })
    return applyId
  }
  async function paid(amount: number, remark: string) {
    const relation_id = await decided(amount, remark)
    await issue(demo, { employee_id: bookkeeper.employeeId, amount, age: 0, remark }, { relation_id })
    return relation_id
  }

  await bookkeeper.ok(FinanceServiceUrl, { action: 'ReceiveFund', applyId: await paid(2000, '财务室日常零用') })
  await paid(600, '年检与刻章费用')
  await decided(8000, '年会奖品采购', VERDICT.Reject, '金额较大，请走对公付款')
  await decided(1200, '春节值班餐费')
  const reconsidered = await decided(1500, '门店找零现金')
  await owner.ok(FinanceServiceUrl, { action: 'FundApplyChangeStatus', applyId: reconsidered })
  await bookkeeper.ok(FinanceServiceUrl, { action: 'DeleteFundApply', applyId: await file(300, '重复提交') })
}

export default [
  demoStep('setup', ({ owner }) => auditAlone(owner, M_FLOW_TYPE.ApplyPettyCash)),
  demoStep('documents', holdPettyCash),
  demoStep('documents', applyForPettyCash),
]
