/** The owner audits reimbursements. The staff have claims in every state, from waiting to paid. */
import { VERDICT } from '@/domain/audit'
import { M_EXP_RELATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { sumMoney } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { employees } from '@/server/db/tables/access'
import { accounts, categories, counterparties, departments, projects } from '@/server/db/tables/master-data'
import { auditAlone, demoStep, type Demo } from '@/server/demo'

interface Expense {
  amount: number
  subject: string
  remark: string
  party?: string
  project?: string
}

interface Claim {
  age: number
  /** The clerk, unless the bookkeeper enters it for someone who has no login. */
  claimant?: string
  department: string
  expenses: [Expense, ...Expense[]]
  /** Of a claim with several expenses. */
  remark?: string
  /** Unset while it awaits audit. */
  isApproved?: boolean
  paid?: number
}

const CLAIMS: Claim[] = [
  {
    age: 52,
    department: '销售部',
    expenses: [{ amount: 860, subject: '推广费', remark: '展会易拉宝与宣传单', project: '茶博会参展' }],
    isApproved: true,
    paid: 860,
  },
  {
    age: 26,
    claimant: '许婉婷',
    department: '采购部',
    expenses: [{ amount: 2350, subject: '物流运费', remark: '垫付茶叶加急运费', party: '迅达物流' }],
    isApproved: true,
    paid: 1500,
  },
  {
    age: 14,
    department: '销售部',
    remark: '上海拜访客户',
    expenses: [
      { amount: 468, subject: '业务招待', remark: '客户午餐', party: '上海澄心食品有限公司', project: '企业团购' },
      { amount: 92.5, subject: '物流运费', remark: '寄送样品', party: '迅达物流', project: '企业团购' },
      { amount: 75, subject: '办公费用', remark: '报价册装订' },
    ],
    isApproved: true,
  },
  {
    age: 10,
    department: '销售部',
    expenses: [{ amount: 598, subject: '业务招待', remark: '客户伴手礼' }],
    isApproved: false,
  },
  {
    age: 6,
    claimant: '赵立峰',
    department: '行政部',
    expenses: [{ amount: 420, subject: '其他支出', remark: '门店灯管更换', project: '西溪门店升级' }],
    isApproved: true,
  },
  { age: 1, department: '销售部', expenses: [{ amount: 136.8, subject: '办公费用', remark: '价签与收银纸' }] },
]

function expenseFields({ idOf }: Demo, { amount, subject, remark, party, project }: Expense) {
  return {
    amount,
    remark,
    category_id: idOf(categories, subject),
    payee_id: party && idOf(counterparties, party),
    project_id: project && idOf(projects, project),
  }
}

async function enter(demo: Demo, { age, claimant, department, expenses, remark }: Claim) {
  const { clerk, bookkeeper, idOf, daysAgo } = demo
  const lines = expenses.map((expense) => expenseFields(demo, expense))
  const whole = {
    amount: sumMoney(lines.map(({ amount }) => amount)),
    remark,
    multi_accounting_list: JSON.stringify(lines),
  }
  const { reimbursementId } = await (claimant ? bookkeeper : clerk).ok(FinanceServiceUrl, {
    action: 'SaveReimbursement',
    date: daysAgo(age),
    employee_id: claimant ? idOf(employees, claimant) : clerk.employeeId,
    department_id: idOf(departments, department),
    ...(lines.length > 1 ? whole : expenseFields(demo, expenses[0])),
  })
  return reimbursementId
}

async function pay(demo: Demo, { age, expenses: [expense] }: Claim, relation_id: number, amount: number) {
  const { bill_id } = await demo.bookkeeper.ok(FinanceServiceUrl, {
    action: 'SaveExpenditure',
    ...expenseFields(demo, { ...expense, amount }),
    date: demo.daysAgo(age - 2),
    paytype_id: demo.idOf(accounts, '工商银行'),
    relation_type: M_EXP_RELATION_TYPE.Reimbursement,
    relation_id,
  })
  await demo.owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: VERDICT.Pass })
}

async function makeClaims(demo: Demo) {
  for (const claim of CLAIMS) {
    const reimbursementId = await enter(demo, claim)
    if (claim.isApproved === undefined) continue
    const decision = claim.isApproved
      ? { auditType: VERDICT.Pass, remark: '同意' }
      : { auditType: VERDICT.Reject, remark: '请补发票' }
    await demo.owner.ok(FinanceServiceUrl, { action: 'AuditReimbursement', reimbursementId, ...decision })
    if (claim.paid) await pay(demo, claim, reimbursementId, claim.paid)
  }
}

/** A claim entered twice is approved by mistake, taken back and deleted. */
async function makeMistake(demo: Demo) {
  const expense = { amount: 136.8, subject: '办公费用', remark: '重复录入' }
  const reimbursementId = await enter(demo, { age: 1, department: '销售部', expenses: [expense] })
  const approve = { action: 'AuditReimbursement', reimbursementId, auditType: VERDICT.Pass } as const
  for (const action of ['AuditRevokeReimbursement', 'ReimbursementChangeStatus'] as const) {
    await demo.owner.ok(FinanceServiceUrl, approve)
    await demo.owner.ok(FinanceServiceUrl, { action, reimbursementId })
  }
  await demo.owner.ok(FinanceServiceUrl, { action: 'DeleteReimbursement', reimbursementId })
}

export default [
  demoStep('setup', ({ owner }) => auditAlone(owner, M_FLOW_TYPE.Declare)),
  demoStep('documents', makeClaims),
  demoStep('documents', makeMistake),
]
