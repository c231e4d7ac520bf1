/** One bill of any kind with all that is linked to it, and the operations on it. */
import { z } from 'zod'
import { M_FLOW_TYPE } from '@/domain/codes'
import type { Money } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import type { Attachment } from '../company/attachments'
import { decisionFields, type ActionList, type AuditTrail } from '../company/audit'
import type { BillInvoices } from './bill-invoices'
import type { BillRow } from './bill-list'
import type { CustomFieldValue } from '../company/custom-fields'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, id, oneOf } from '../fields'

/** A bill at the other end of a write-off, with the amount written off under both its names. */
export interface AllocatedRow extends BillRow {
  cancellation_amount: Money
  hg_amount: Money
}

/** Each is present only where it fits the bill. */
interface RelatedBills {
  relation_receivable?: BillRow
  relation_receivable_list?: BillRow[]
  relation_cancellations?: AllocatedRow[]
  relation_prereceivable?: BillRow
  /** On an advance, its write-offs; on a use or a refund, the advances that it draws on. */
  relation_prereceivable_list?: AllocatedRow[]
  relation_prepayable_list?: AllocatedRow[]
  relation_prereceivablebad_list?: AllocatedRow[]
  relation_prepayablebad_list?: AllocatedRow[]
  relation_prereceivable_hg_receivable?: { prereceivable_list: BillRow[]; receivable_list: AllocatedRow[] }
  relation_receivable_hg_payable?: { receivable_list: AllocatedRow[]; expenditure_list: BillRow[] }
  relation_reimbursement?: BillRow
  relation_reimbursement_list?: BillRow[]
  relation_income?: BillRow
  relation_expenditure?: BillRow
  relation_cancellations2?: AllocatedRow[]
  relation_payable?: BillRow
  relation_payable_list?: BillRow[]
  relation_prepayable?: BillRow
  relation_prepayable_hg_payable?: { prepayable_list: BillRow[]; payable_list: AllocatedRow[] }
  relation_receivable_hg_payable2?: { payable_list: AllocatedRow[]; income_list: BillRow[] }
  relation_pettycash?: BillRow
  cancellation_pettchcash_list?: AllocatedRow[]
  cancellation_payable_list?: AllocatedRow[]
  relation_income_list?: BillRow[]
  relation_receivable_cancellation_income_list?: AllocatedRow[]
  relation_Receivable_Bad_List?: AllocatedRow[]
  relation_ReceivableMinus_HG_Receivable?: AllocatedRow[]
  relation_expenditure_list?: BillRow[]
  relation_payable_cancellation_expenditure_list?: AllocatedRow[]
  relation_Payable_Bad_List?: AllocatedRow[]
  relation_PayableMinus_HG_Payable?: AllocatedRow[]
}

/** The sales, purchase or custom order that a bill settles. */
export interface RelatedOrder {
  id: number
  /** "custom_order" for a custom order. */
  relation_module: string
  /** A heading in place of the usual one. */
  op_title?: string
  order_no: string
  total_amount: Money
  payee_name: string
  date: string
  quantity?: string
  warehouse_name?: string
  remark: string
}

/** The asset whose disposal a bill records. */
interface RelatedAsset {
  id: number
  asset_no: string
  asset_name: string
  category_name: string
  net_assets: Money
  /** When it was disposed of. */
  add_time: string
  remark: string
}

export interface BillProduct {
  product_name: string
  price: string
  quantity: string
  unit: string
  total_amount?: Money
  remark?: string
}

/** What features add to a bill's details. A feature's protocol file merges in optional fields of its own. */
export interface BillExtras extends RelatedBills, BillInvoices {
  /** The counterparty's open balance, while this bill could still be written off against it. */
  receivable_amount_balance?: Money
  payable_amount_balance?: Money
  relation_sale?: RelatedOrder
  relation_purchase?: RelatedOrder
  relation_asset?: RelatedAsset
  is_add_product?: 0 | 1
  product_list?: BillProduct[]
}

export interface BillInfo extends BillRow, BillExtras, AuditTrail {
  attach_list: Attachment[]
  attribute_list: CustomFieldValue[]
  multi_accounting_list: BillRow[]
  /** Whether it is a mere part of another bill: whatever is done to it is done there. */
  is_part: 0 | 1
  /** That other bill, for who may open it. */
  whole_bill?: BillRow
  action_list: ActionList
}

const namedBill = z.object({
  bill_id: id('账单编号'),
  flow_type: blankable(oneOf(Object.values(M_FLOW_TYPE), '账单类型')),
})

export const billDetailActions = declareActions(FinanceServiceUrl, {
  GetBillInfo: { request: namedBill, reply: reply<{ info: BillInfo }>() },
  DeleteBill: { request: namedBill, reply: reply() },
  RestoreBill: { request: namedBill, reply: reply() },
  AuditBill: { request: namedBill.extend(decisionFields), reply: reply() },
  BillChangeStatus: { request: namedBill, reply: reply() },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof billDetailActions> {}
}
