/** The one list of bills of every kind, and the totals of this and of other lists. */
import { z } from 'zod'
import { DATA_TYPE, OVERDUE } from '@/domain/bills'
import { AUDIT_STATUS, M_FLOW_TYPE, M_STATISTICS_TYPE, type AuditStatus, type FlowType } from '@/domain/codes'
import { UNASSIGNED } from '@/domain/drill-down'
import type { Money } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, flag, idList, integer, money, oneOf, optionalId, paging, text } from '../fields'

/** An id is 0 and a name is empty where the bill has no such thing. */
export interface BillRow {
  id: number
  flow_type: FlowType
  flow_type_cn: string
  voucher_no: string
  date: string
  amount: Money
  /** Set where the list gives, as `amount`, only the share that concerns it. */
  whole_amount?: Money
  /** 1 when the bill takes money away. */
  amount_minus: 0 | 1
  charge_id: number
  charge_amount: Money
  interest: Money
  bad_amount: Money
  /** What is still open; empty for a bill that is no open item. */
  amount_balance: Money
  /** 1 while open, 2 when closed, 0 for a bill that is no open item. */
  bill_status: 0 | 1 | 2
  /** The due date. */
  account_period: string
  /** The days by which an open item is past its due date. */
  account_period_overdue: number
  paytype_id: number
  paytype_name: string
  /** On the out-flow of a transfer, the account that the money goes to. */
  paytype_id2: number
  paytype_name2: string
  currency_id: number
  currency_name: string
  currency_symbol: string
  category_id: number
  category_name: string
  category_id2: number
  category_name2: string
  payee_id: number
  payee_name: string
  project_id: number
  project_name: string
  department_id: number
  department_name: string
  /** The handler; on investments and dividends, the shareholder. */
  sponsor_id: number
  sponsor_name: string
  employee_id: number
  employee_name: string
  /** Who entered the bill. */
  user_name: string
  relation_type: number
  relation_type_cn: string
  relation_id: number
  status: AuditStatus
  status_cn: string
  audit_status: AuditStatus
  audit_status_cn: string
  is_merge_parent: 0 | 1
  /** 1 when the bill collects receivables or repays payables. */
  is_xiao: 0 | 1
  is_receivablepayable: 0 | 1
  is_need_invoice: 0 | 1
  is_recyclebin: 0 | 1
  remark: string
  /** The custom fields as one text. */
  attribute: string
  add_time: string
  /** In the recycle bin, the time of deletion. */
  last_modify_time: string
}

const auditStatus = blankable(oneOf(Object.values(AUDIT_STATUS), '审核状态'))

/** An id, `UNASSIGNED`, or null for all. */
const ownerId = (label: string) =>
  blankable(integer(label)).transform((id) => (id !== null && (id > 0 || id === UNASSIGNED) ? id : null))

export const billFilter = z.object({
  flow_type: blankable(oneOf([0, ...Object.values(M_FLOW_TYPE)], '账单类型')),
  /** Several kinds, joined by commas. */
  flow_type2: idList('账单类型'),
  is_total_flow: flag(),
  is_paytype_flow: flag(),
  is_charge_detail: flag(),
  is_recycle_bin: flag(),
  is_received: flag(),
  /** A project's incomes or expenditures, by trade or by payment as the book's setting says. */
  is_project_detail: flag(),
  data_type: blankable(oneOf(Object.values(DATA_TYPE))),
  overdue: blankable(oneOf(Object.values(OVERDUE))),
  /** 2: only what is still open. */
  amount_balance_zero: blankable(oneOf([0, 2])),
  keyword: text('关键词', 100),
  status: auditStatus,
  audit_status: auditStatus,
  /** The base category of advances. */
  category_id: optionalId('科目'),
  category_ids: idList('科目'),
  category_ids2: idList('科目'),
  paytype_id: optionalId('支付账户'),
  sponsor_id: optionalId('经手人'),
  employee_id: optionalId('员工'),
  payee_id: optionalId('来往单位'),
  group_id: ownerId('分组'),
  project_id: ownerId('项目'),
  department_id: optionalId('部门'),
  creator: optionalId('录入员'),
  /** 1 yes, 2 no. */
  is_need_invoice: blankable(oneOf([0, 1, 2], '是否需要开票')),
  relation_type: optionalId('关联类型'),
  start_time: blankable(date('账单日期')),
  end_time: blankable(date('账单日期')),
  start_time1: blankable(date('录入日期')),
  end_time1: blankable(date('录入日期')),
  start_amount: blankable(money('起始金额')),
  end_amount: blankable(money('结束金额')),
  sort_field: blankable(integer('排序', { min: 0, max: 3 })),
  /** 2 is ascending; the default is descending. */
  sort_type: blankable(integer('排序', { min: 0, max: 2 })),
})
export type BillFilter = z.output<typeof billFilter>

/**
 * Every listed row is counted. Amounts and fees leave out rejected bills, unless the list is searched by audit status;
 * the other figures cover only the bills that count in the balances.
 */
export interface BillTotals {
  RecordCount: number
  TotalAmount: Money
  TotalChargeAmount: Money
  in_amount: Money
  out_amount: Money
  balance: Money
  /** What is still open, under the names by which the different lists know it. */
  TotalAmountBalance: Money
  total_final_balance: Money
  total_torepaid_amount: Money
  /** What has been written off, bad debts apart, likewise. */
  total_received_amount: Money
  total_paid_amount: Money
  total_repayment_amount: Money
  total_bad_amount: Money
}

/** A feature that registers a `list_type` adds the names of its totals here, as optional fields. */
export interface ListStatistics extends Partial<BillTotals> {}

export const billListActions = declareActions(FinanceServiceUrl, {
  /**
   * The first page also carries the totals that its callers read from it: the flows of an account, what is
   * overdue, the sum of investments, dividends or refunds, and for any list by kind but that of
   * collections and repayments `RecordCount`.
   */
  GetBillList: {
    request: billFilter.extend(paging),
    reply: reply<{ list: BillRow[] } & Partial<BillTotals>>(),
  },
  /** Takes the request of the list whose totals are wanted. */
  GetListStatistics: {
    request: z.looseObject({ list_type: oneOf(Object.values(M_STATISTICS_TYPE), '统计类型') }),
    reply: reply<ListStatistics>(),
  },
  /** 1: the kinds of flow. 2 and 3: what an income or an expenditure may be linked to. */
  GetFlowTypeList: {
    request: z.object({ list_type: oneOf([1, 2, 3], '类型') }),
    reply: reply<{ list: { type_id: number; type_name: string }[] }>(),
  },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof billListActions> {}
}
