/** Open debts and advances of every kind, and what has since been done about them. */
import { ADVANCE_KINDS, OPENING_BALANCE, type AdvanceCode } from '@/domain/advance-kinds'
import { formatCancellationData, spreadTotal } from '@/domain/allocation'
import { VERDICT } from '@/domain/audit'
import { M_CANCELLATION_TYPE, type CancellationType } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { isPositive } from '@/domain/values'
import { SINGLE_WRITE_OFFS, WRITE_OFF_KINDS, type PaymentCode, type WriteOffCode } from '@/domain/write-off-kinds'
import { accounts, categories, counterparties, projects } from '@/server/db/tables/master-data'
import { demoStep, type Demo } from '@/server/demo'

const HOTEL = '杭州云栖酒店'
const WHOLESALER = '上海澄心食品有限公司'
const CHAIN = '宁波海曙便利连锁'
const TEA_FARM = '安吉竹海茶厂'
const COOPERATIVE = '临安山核桃合作社'
const PRINTER = '义乌彩印包装'
const CARRIER = '迅达物流'
const LANDLORD = '西溪创意园物业'

type Row<Kind> = readonly [kind: Kind, party: string, amount: number, daysAgo: number, remark: string, project?: string]

const DEBTS: Row<'receivable' | 'payable'>[] = [
  ['receivable', HOTEL, 18_000, 95, '中秋礼盒300份', '企业团购'],
  ['receivable', HOTEL, 9600, 52, '会议茶歇供货', '企业团购'],
  ['receivable', HOTEL, 12_400, 12, '元旦客房礼包', '企业团购'],
  ['receivable', WHOLESALER, 26_800, 68, '坚果礼盒月结'],
  ['receivable', WHOLESALER, 21_500, 20, '年货首批'],
  ['receivable', WHOLESALER, -1200, 15, '运输破损折让'],
  ['receivable', WHOLESALER, -600, 3, '临期品退货'],
  ['receivable', CHAIN, 3200, 110, '试销铺货'],
  ['receivable', TEA_FARM, 4500, 60, '代销展位分摊', '茶博会参展'],
  ['payable', TEA_FARM, 22_000, 75, '秋茶货款'],
  ['payable', TEA_FARM, 13_600, 18, '礼盒用白茶', '企业团购'],
  ['payable', COOPERATIVE, 16_800, 58, '新货山核桃'],
  ['payable', PRINTER, 7400, 50, '礼盒包装2000套', '企业团购'],
  ['payable', PRINTER, 2860, 9, '门店手提袋', '西溪门店升级'],
  ['payable', CARRIER, 1950, 30, '整车配送费'],
]

const ADVANCES: Row<AdvanceCode>[] = [
  ['pre_receive', HOTEL, 15_000, 60, '年度团购预付款', '企业团购'],
  ['pre_receive', TEA_FARM, 3000, 55, '联名礼盒订金'],
  ['borrow', WHOLESALER, 50_000, 100, '年货备货周转'],
  ['receive_deposit', CHAIN, 5000, 105, '陈列货架押金'],
  ['pre_pay', TEA_FARM, 12_000, 65, '春茶订金'],
  ['pre_pay', PRINTER, 4000, 56, '开模与打样', '企业团购'],
  ['lend', COOPERATIVE, 20_000, 90, '采收季周转'],
  ['pay_deposit', LANDLORD, 17_000, 118, '门店租赁押金', '西溪门店升级'],
]

const WRITE_OFFS: Row<WriteOffCode>[] = [
  ['receive_debt', HOTEL, 20_000, 40, '礼盒款及部分茶歇款'],
  ['receive_debt', WHOLESALER, 15_000, 33, '月结回款'],
  ['pay_debt', TEA_FARM, 10_000, 42, '秋茶首笔货款'],
  ['pay_debt', COOPERATIVE, 8000, 28, '支付部分货款'],
  ['receivable_hg_payable', TEA_FARM, 2500, 26, '展位费抵货款'],
  ['prereceivable_hg_receivable', HOTEL, 4000, 24, '预付款抵茶歇款'],
  ['prereceivable_hg_prepayable', TEA_FARM, 1000, 23, '双方订金互抵'],
  ['prepayable_hg_payable', PRINTER, 2500, 22, '打样款抵包装款'],
  ['refund_pre_receive', HOTEL, 1000, 19, '取消两场活动'],
  ['refund_pre_receive_consume', HOTEL, 3600, 14, '员工福利提货'],
  ['pay_loan', WHOLESALER, 20_000, 35, '归还第一期'],
  ['pay_loan_consume', WHOLESALER, 5000, 17, '以货抵借款'],
  ['return_deposit', CHAIN, 1000, 31, '撤回一组货架'],
  ['return_deposit_consume', CHAIN, 400, 30, '货架损坏扣款'],
  ['refund_pre_pay', TEA_FARM, 2000, 21, '减订退款'],
  ['refund_pre_pay_consume', TEA_FARM, 3500, 11, '提取样茶'],
  ['receive_loan', COOPERATIVE, 8000, 27, '收回第一期'],
  ['receive_loan_consume', COOPERATIVE, 3000, 13, '以山核桃抵借款'],
  ['retrieve_deposit', LANDLORD, 2000, 38, '退还装修押金'],
  ['retrieve_deposit_consume', LANDLORD, 600, 37, '押金抵垃圾清运费'],
]

const BAD_DEBTS: Row<PaymentCode>[] = [
  ['receive_debt', CHAIN, 800, 16, '门店关闭，无法收回'],
  ['pay_debt', CARRIER, 150, 10, '延误赔偿，对方免收'],
  ['receive_debt', TEA_FARM, 300, 9, '展位分摊尾数免收', '茶博会参展'],
  ['pay_debt', PRINTER, 200, 9, '色差扣款', '企业团购'],
  ['refund_pre_receive', TEA_FARM, 200, 8, '对方放弃订金尾款'],
  ['refund_pre_pay', PRINTER, 300, 7, '废版费用不退'],
  ['pay_loan', WHOLESALER, 500, 6, '对方免除尾款'],
  ['receive_loan', COOPERATIVE, 600, 5, '受灾减免'],
  ['return_deposit', CHAIN, 100, 5, '逾期未领'],
  ['retrieve_deposit', LANDLORD, 400, 4, '门禁卡押金不退'],
]

const PAYMENTS = [
  {
    save: 'SaveIncome',
    match: 'ReceiveDebtByIncome',
    kind: M_CANCELLATION_TYPE.Receive_Debt,
    row: ['销售收入', CHAIN, 1500, 6, '对方转账'],
  },
  {
    save: 'SaveExpenditure',
    match: 'PayDebtByExpenditure',
    kind: M_CANCELLATION_TYPE.Pay_Debt,
    row: ['物流运费', CARRIER, 900, 2, '预结配送费'],
  },
] as const

function billOf({ idOf, daysAgo, bookkeeper }: Demo, [, party, amount, age, remark, project]: Row<string>) {
  return {
    amount,
    remark,
    date: daysAgo(age),
    payee_id: idOf(counterparties, party),
    project_id: project && idOf(projects, project),
    sponsor_id: bookkeeper.employeeId,
  }
}

/** Takes the amount from the oldest items, as the allocation page would. */
async function allocate(
  { bookkeeper }: Demo,
  cancellation_type: CancellationType,
  bill: { payee_id: number; amount: number },
) {
  const request = { action: 'GetCancellation', cancellation_type, payee_id: bill.payee_id } as const
  const { cancellation_list: items } = await bookkeeper.ok(FinanceServiceUrl, request)
  const shares = spreadTotal(
    bill.amount,
    items.map((item) => item.amount_balance),
  )
  const chosen = items.map(({ id }, at) => ({ id, select_amount: shares[at] }))
  return formatCancellationData(chosen.filter((item) => isPositive(item.select_amount)))
}

async function enterDebts(demo: Demo) {
  const { bookkeeper, idOf } = demo
  for (const row of DEBTS) {
    const bill = billOf(demo, row)
    const isReceivable = row[0] === 'receivable'
    const { account_period } = await bookkeeper.ok(FinanceServiceUrl, {
      action: 'GetAccountPeriod',
      account_period_type: isReceivable ? M_CANCELLATION_TYPE.Receive_Debt : M_CANCELLATION_TYPE.Pay_Debt,
      payee_id: bill.payee_id,
      date: bill.date,
    })
    await bookkeeper.ok(FinanceServiceUrl, {
      action: isReceivable ? 'SaveReceivable' : 'SavePayable',
      ...bill,
      category_id: idOf(categories, isReceivable ? '销售收入' : '采购支出'),
      account_period,
    })
  }
}

async function enterAdvances(demo: Demo) {
  for (const row of ADVANCES) {
    const [add_type] = row
    await demo.bookkeeper.ok(FinanceServiceUrl, {
      action: ADVANCE_KINDS[add_type].action,
      ...billOf(demo, row),
      add_type,
      paytype_id: add_type === 'pay_deposit' ? OPENING_BALANCE.id : demo.idOf(accounts, '工商银行'),
      interest: add_type === 'borrow' ? 750 : undefined,
    })
  }
}

async function writeOff(demo: Demo) {
  const { bookkeeper, owner, idOf } = demo
  for (const row of WRITE_OFFS) {
    const [add_type] = row
    const kind = WRITE_OFF_KINDS[add_type]
    const bill = billOf(demo, row)
    const second = kind.step === 'offset' ? await allocate(demo, kind.secondItemKind, bill) : undefined
    const { bill_id } = await bookkeeper.ok(FinanceServiceUrl, {
      action: kind.action,
      ...bill,
      ...(await allocate(demo, kind.itemKind, bill)),
      cancellation_ids2: second?.cancellation_ids,
      cancellation_amount2: second?.cancellation_amount,
      add_type,
      paytype_id: idOf(accounts, '工商银行'),
      category_id: kind.subject && idOf(categories, kind.subject === 'income' ? '销售收入' : '采购支出'),
    })
    if (add_type === 'pay_debt')
      await owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: VERDICT.Pass })
  }
}

async function giveUp(demo: Demo) {
  for (const row of BAD_DEBTS) {
    const { itemKind, bad } = SINGLE_WRITE_OFFS[row[0]]
    const bill = billOf(demo, row)
    const allocation = await allocate(demo, itemKind, bill)
    await demo.bookkeeper.ok(FinanceServiceUrl, {
      action: 'SaveAccountBad',
      bad_type: bad.type,
      ...bill,
      ...allocation,
    })
  }
}

/** Two payments were booked as plain bills first, and matched with their debts afterwards. */
async function matchPayments(demo: Demo) {
  const { bookkeeper, idOf } = demo
  for (const { save, match, kind, row } of PAYMENTS) {
    const bill = { ...billOf(demo, row), category_id: idOf(categories, row[0]), paytype_id: idOf(accounts, '工商银行') }
    const { bill_id } = await bookkeeper.ok(FinanceServiceUrl, { action: save, ...bill })
    await bookkeeper.ok(FinanceServiceUrl, { action: match, bill_id, ...(await allocate(demo, kind, bill)) })
  }
}

/** The older of the wholesaler's two credit notes has been set against what they owe. */
async function offsetCreditNote(demo: Demo) {
  const { bookkeeper, idOf } = demo
  const cancellation_type = M_CANCELLATION_TYPE.Receive_Debt
  const payee_id = idOf(counterparties, WHOLESALER)
  const { cancellation_list } = await bookkeeper.ok(FinanceServiceUrl, {
    action: 'GetCancellation',
    cancellation_type,
    payee_id,
  })
  const note = cancellation_list.find((item) => !isPositive(item.amount))
  const negativeBill = { cancellation_type, data_id: Number(note?.id) }
  await bookkeeper.ok(FinanceServiceUrl, { action: 'GetMinusHGCancellation', ...negativeBill })
  const allocation = await allocate(demo, cancellation_type, { payee_id, amount: -Number(note?.amount) })
  await bookkeeper.ok(FinanceServiceUrl, { action: 'MinusHGCancellation', ...negativeBill, ...allocation })
}

export default [
  ...[enterDebts, enterAdvances].map((run) => demoStep('documents', run)),
  ...[writeOff, giveUp, matchPayments, offsetCreditNote].map((run) => demoStep('follow-ups', run)),
]
