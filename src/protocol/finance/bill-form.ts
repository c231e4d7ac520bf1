/** The request fields that the forms of all kinds of bill have in common, to be spread into a save's schema. */
import { z } from 'zod'
import { attachmentFields, type AttachmentLists } from '../company/attachments'
import type { BillRow } from './bill-list'
import type { CustomFieldParams } from '../company/custom-fields'
import { blankable, date, flag, id, json, longText, money, optionalId, verbatim } from '../fields'

/** The app sends a name beside each id. The back end goes by the id alone. */
export const shownName = longText('名称').optional()

export const billFormFields = {
  bill_id: optionalId('账单编号'),
  amount: money(),
  date: date('账单日期'),
  payee_id: optionalId('来往单位').optional(),
  payee_name: shownName,
  project_id: optionalId('项目').optional(),
  project_name: shownName,
  department_id: optionalId('部门').optional(),
  department_name: shownName,
  sponsor_id: optionalId('经手人').optional(),
  sponsor_name: shownName,
  remark: longText().optional(),
  ...attachmentFields,
}

export const lineFields = {
  /** In an edit, the stored line that this one is, or 0 for a new one. Without it, lines are matched by position. */
  line_id: optionalId('明细编号').optional(),
}

/** A form leaves the two fee fields out to say that there is no fee. */
export const paymentFields = {
  paytype_id: optionalId('支付账户').optional(),
  paytype_name: shownName,
  charge_id: optionalId('手续费类型'),
  charge_amount: blankable(money('手续费')),
}

export const subjectFields = {
  category_id: optionalId('科目').optional(),
  category_name: shownName,
  category_id2: optionalId('科目').optional(),
  category_name2: shownName,
}

export const invoiceFields = {
  is_need_invoice: flag('是否开票').optional(),
  invoice_data: verbatim('发票信息', 20_000).optional(),
}

export const balanceField = {
  /** The balance that each bill to be written off or invoiced had when the user chose it. */
  balance: blankable(json(z.array(z.object({ id: id('账单编号'), balance: money('剩余金额') })), '剩余金额')),
}

export const duplicateFields = { is_duplicate_bill_judgment: flag() }

type Parsed<Shape extends z.ZodRawShape> = z.output<z.ZodObject<Shape>>
export type BillFormRequest = Parsed<typeof billFormFields>
export type PaymentRequest = Parsed<typeof paymentFields>
export type SubjectRequest = Parsed<typeof subjectFields>

/** What a save carries beside the bill itself. */
export type BillFormExtras = AttachmentLists &
  CustomFieldParams<unknown> &
  Partial<
    Parsed<typeof invoiceFields & typeof duplicateFields> & Record<'relation_type' | 'relation_id', number | null>
  >

/** Comes with a refusal, when the bill looks like one already entered. */
export interface DuplicateBills {
  DuplicateRecordCount: number
  DuplicateBillList: BillRow[]
}
