/** Four months of trade. Older expenditure has been audited; that of the last days still waits. */
import { VERDICT } from '@/domain/audit'
import { decimal, toMoney } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { accounts, categories, counterparties, departments, projects } from '@/server/db/tables/master-data'
import { demoStep, type Demo } from '@/server/demo'
import { bookInInstalments, bookInLines } from './demo-series'

const DAYS = 120
const WAITING_DAYS = 4

interface Routine {
  subject: [first: string, second?: string]
  amount: number
  remark: string
  /** It last happened `last` days ago, and before that every so many days. */
  last: number
  every?: number
  isFixed?: boolean
  account?: string
  party?: string
  project?: string
  department?: string
  feeRate?: string
  by?: 'clerk'
}

const INCOME: Routine[] = [
  {
    subject: ['销售收入', '批发'],
    amount: 38_600,
    remark: '坚果礼盒批发',
    last: 3,
    every: 15,
    party: '上海澄心食品有限公司',
    department: '销售部',
  },
  {
    subject: ['销售收入', '批发'],
    amount: 12_800,
    remark: '客房茶包供货',
    last: 8,
    every: 28,
    party: '杭州云栖酒店',
    project: '企业团购',
  },
  {
    subject: ['销售收入', '网店零售'],
    amount: 5240,
    remark: '网店货款结算',
    last: 1,
    every: 10,
    account: '支付宝',
    party: '青禾网店散客',
    feeRate: '0.006',
  },
  {
    subject: ['销售收入', '门店零售'],
    amount: 3180,
    remark: '门店扫码收款',
    last: 0,
    every: 12,
    account: '微信',
    by: 'clerk',
  },
  {
    subject: ['销售收入', '门店零售'],
    amount: 1460,
    remark: '门店现金收款',
    last: 6,
    every: 22,
    account: '现金',
    by: 'clerk',
  },
  {
    subject: ['销售收入', '门店零售'],
    amount: 16_900,
    remark: '展会现场销售',
    last: 45,
    account: '微信',
    project: '茶博会参展',
  },
  { subject: ['利息收入'], amount: 86.42, remark: '活期存款利息', last: 20 },
]

const EXPENDITURE: Routine[] = [
  {
    subject: ['采购支出'],
    amount: 18_500,
    remark: '白茶、龙井进货',
    last: 2,
    every: 27,
    party: '安吉竹海茶厂',
    department: '采购部',
  },
  {
    subject: ['采购支出'],
    amount: 14_200,
    remark: '山核桃进货',
    last: 12,
    every: 30,
    party: '临安山核桃合作社',
    department: '采购部',
  },
  {
    subject: ['人员费用', '工资'],
    amount: 26_400,
    remark: '员工工资',
    last: 16,
    every: 30,
    isFixed: true,
    department: '财务部',
  },
  {
    subject: ['人员费用', '社保'],
    amount: 5832,
    remark: '社保与公积金',
    last: 11,
    every: 30,
    isFixed: true,
    department: '财务部',
  },
  {
    subject: ['房租水电'],
    amount: 8500,
    remark: '门店与仓库租金',
    last: 21,
    every: 30,
    isFixed: true,
    party: '西溪创意园物业',
    department: '行政部',
  },
  { subject: ['物流运费'], amount: 1380, remark: '快递月结', last: 9, every: 30, account: '支付宝', party: '迅达物流' },
  {
    subject: ['办公费用', '办公用品'],
    amount: 236,
    remark: '打印纸与封箱胶带',
    last: 1,
    every: 35,
    account: '现金',
    by: 'clerk',
  },
  { subject: ['推广费'], amount: 6800, remark: '展位费', last: 70, project: '茶博会参展' },
  { subject: ['其他支出'], amount: 9600, remark: '货架与灯箱', last: 33, project: '西溪门店升级' },
]

/** Amounts vary by these factors in turn. */
const SWING = ['1', '0.87', '1.12', '0.94', '1.05']

function occurrences(routines: Routine[]) {
  return routines.flatMap((routine) => {
    const { last, every = DAYS, amount, isFixed } = routine
    return Array.from({ length: Math.ceil((DAYS - last) / every) }, (_, turn) => ({
      ...routine,
      age: last + turn * every,
      amount: toMoney(decimal(amount).times(decimal(isFixed ? 1 : SWING[turn % SWING.length]))),
    }))
  })
}

function fieldsOf({ idOf, daysAgo }: Demo, bill: ReturnType<typeof occurrences>[number]) {
  const { subject, amount, remark, age, account = '工商银行', party, project, department, feeRate } = bill
  return {
    amount,
    remark,
    date: daysAgo(age),
    category_id: idOf(categories, subject[0]),
    category_id2: subject[1] && idOf(categories, subject[1]),
    paytype_id: idOf(accounts, account),
    charge_amount: feeRate && toMoney(decimal(amount).times(feeRate)),
    payee_id: party && idOf(counterparties, party),
    project_id: project && idOf(projects, project),
    department_id: department && idOf(departments, department),
  }
}

async function bookRoutines(demo: Demo) {
  const all = [
    ...occurrences(INCOME).map((bill) => ({ ...bill, action: 'SaveIncome' as const })),
    ...occurrences(EXPENDITURE).map((bill) => ({ ...bill, action: 'SaveExpenditure' as const })),
  ]
  for (const bill of all.sort((a, b) => b.age - a.age)) {
    const author = demo[bill.by ?? 'bookkeeper']
    const fields = { ...fieldsOf(demo, bill), sponsor_id: author.employeeId }
    const { bill_id } = await author.ok(FinanceServiceUrl, { action: bill.action, ...fields })
    if (bill.action === 'SaveExpenditure' && bill.age > WAITING_DAYS) {
      await demo.owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: VERDICT.Pass, remark: '同意' })
    }
  }
}

/** A sale on account that has been partly collected. */
async function sellOnAccount({ bookkeeper, idOf, daysAgo }: Demo) {
  const sale = {
    action: 'SaveIncome',
    category_id: idOf(categories, '销售收入'),
    category_id2: idOf(categories, '批发'),
    payee_id: idOf(counterparties, '宁波海曙便利连锁'),
  } as const
  const onAccount = { amount: 15_000, date: daysAgo(25), is_receivablepayable: 1, remark: '首批铺货' }
  const { bill_id } = await bookkeeper.ok(FinanceServiceUrl, { ...sale, ...onAccount })
  const { info } = await bookkeeper.ok(FinanceServiceUrl, { action: 'GetBillInfo', bill_id })
  await bookkeeper.ok(FinanceServiceUrl, {
    ...sale,
    amount: 6000,
    date: daysAgo(5),
    paytype_id: idOf(accounts, '工商银行'),
    relation_type: 1,
    relation_id: info.relation_receivable?.id,
    remark: '收回部分铺货款',
  })
}

/** A sale that lists its goods, and a payment that collects what its customer owes. */
async function itemiseAndCollect({ bookkeeper, idOf, daysAgo }: Demo) {
  const sale = {
    action: 'SaveIncome',
    category_id: idOf(categories, '销售收入'),
    category_id2: idOf(categories, '批发'),
    paytype_id: idOf(accounts, '工商银行'),
    date: daysAgo(2),
  } as const
  const goods = [
    { product_name: '安吉白茶礼盒', unit: '盒', quantity: 12, price: 268, remark: '' },
    { product_name: '临安山核桃', unit: '罐', quantity: 30, price: 45, remark: '椒盐味' },
  ]
  await bookkeeper.ok(FinanceServiceUrl, {
    ...sale,
    amount: 4566,
    payee_id: idOf(counterparties, '杭州云栖酒店'),
    remark: '会议伴手礼',
    is_add_product: 1,
    product_list: JSON.stringify(goods),
  })
  await bookkeeper.ok(FinanceServiceUrl, {
    ...sale,
    amount: 1000,
    payee_id: idOf(counterparties, '宁波海曙便利连锁'),
    remark: '铺货款回款',
    is_receivablepayable_offset: 1,
  })
}

/** One bill is rejected on second thoughts, one restored, and one left in the recycle bin. */
async function makeMistakes({ owner, clerk, idOf, daysAgo }: Demo) {
  const spend = async (amount: number, remark: string) => {
    const bill = { date: daysAgo(7), category_id: idOf(categories, '业务招待'), paytype_id: idOf(accounts, '微信') }
    return (await clerk.ok(FinanceServiceUrl, { action: 'SaveExpenditure', ...bill, amount, remark })).bill_id
  }
  const dinner = { bill_id: await spend(1280, '客户晚餐') }
  await owner.ok(FinanceServiceUrl, { action: 'AuditBill', ...dinner, auditType: VERDICT.Pass })
  await owner.ok(FinanceServiceUrl, { action: 'BillChangeStatus', ...dinner })
  await owner.ok(FinanceServiceUrl, { action: 'AuditBill', ...dinner, auditType: VERDICT.Reject, remark: '请补发票' })

  const [tea, teaAgain] = [await spend(168, '会客茶点'), await spend(168, '会客茶点（重复录入）')]
  for (const bill_id of [tea, teaAgain]) await owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id })
  await owner.ok(FinanceServiceUrl, { action: 'RestoreBill', bill_id: tea })
}

export default [bookRoutines, sellOnAccount, itemiseAndCollect, bookInLines, bookInInstalments, makeMistakes].map(
  (run) => demoStep('documents', run),
)
