/** Reimbursements: what employees have laid out and claim back. */
import { z } from 'zod'
import type { Money } from '@/domain/money'
import { PAYMENT_FILTER, type ReimbursementState } from '@/domain/reimbursements'
import { FinanceServiceUrl } from '@/domain/services'
import { attachmentFields } from '../company/attachments'
import { decisionFields } from '../company/audit'
import type { BillInfo } from './bill-detail'
import { lineFields, shownName, subjectFields } from './bill-form'
import { billFilter, type BillRow } from './bill-list'
import { withCustomFields } from '../company/custom-fields'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, id, json, longText, money, oneOf, optionalId, paging, text } from '../fields'

const MAX_LINES = 200

/** `status` and `status_cn` tell how far it has been paid. */
export interface ReimbursementRow extends BillRow {
  status: ReimbursementState
}

export interface ReimbursementInfo extends BillInfo {
  status: ReimbursementState
  /** The petty cash that the claimant still holds. */
  petty_cash_amount: Money
  relation_expenditure_list: BillRow[]
}

/** Rejected claims are left out. Despite their names, the last two say what is paid and what is not. */
export interface ReimbursementTotals {
  total_amount: Money
  total_audited_amount: Money
  total_unaudit_amount: Money
}

export interface Claimant extends ReimbursementTotals {
  employee_id: number
  employee_name: string
}

/** One expense: all of a single reimbursement, or a line of a multi-line one. */
const expenseFields = {
  amount: money('报销金额'),
  ...subjectFields,
  payee_id: optionalId('来往单位'),
  payee_name: shownName,
  project_id: optionalId('项目'),
  project_name: shownName,
  remark: longText(),
}
const expense = z.object({ ...expenseFields, ...lineFields }, { error: '报销明细不正确' })
export type Expense = z.output<typeof expense>

const lines = z.array(expense, { error: '报销明细不正确' }).max(MAX_LINES, `一张报销单最多${MAX_LINES}笔`)

const reimbursementForm = withCustomFields({
  reimbursementId: optionalId('报销单编号'),
  ...expenseFields,
  date: date('报销日期'),
  employee_id: optionalId('报销员工'),
  employee_name: shownName,
  department_id: optionalId('部门'),
  department_name: shownName,
  ...attachmentFields,
  multi_accounting_list: blankable(json(lines, '报销明细')),
})
export type ReimbursementForm = z.output<typeof reimbursementForm>

export const reimbursementFilter = billFilter.extend({
  status: blankable(oneOf(Object.values(PAYMENT_FILTER), '报销状态')),
})
export type ReimbursementFilter = z.output<typeof reimbursementFilter>

/** The keyword is looked for in the employee's name. */
export const claimantFilter = z.object({ keyword: text('关键词', 100) })

const named = z.object({ reimbursementId: id('报销单编号') })

export const reimbursementActions = declareActions(FinanceServiceUrl, {
  /** Searched by subject, counterparty or project, it gives the lines that match, each under its reimbursement's id. */
  GetReimbursementList: {
    request: reimbursementFilter.extend(paging),
    reply: reply<{ reimbursementList: ReimbursementRow[]; RecordCount: number } & ReimbursementTotals>(),
  },
  GetReimbursementEmployeeList: {
    request: claimantFilter.extend(paging),
    reply: reply<{ EmployeeList: Claimant[]; RecordCount: number }>(),
  },
  GetReimbursementInfo: { request: named, reply: reply<{ reimbursementInfo: ReimbursementInfo }>() },
  /** With lines, the amount is their sum, whatever `amount` says. */
  SaveReimbursement: { request: reimbursementForm, reply: reply<{ reimbursementId: number }>() },
  DeleteReimbursement: { request: named, reply: reply() },
  AuditReimbursement: { request: named.extend(decisionFields), reply: reply() },
  AuditRevokeReimbursement: { request: named.extend({ audit_type: optionalId('审核类型') }), reply: reply() },
  ReimbursementChangeStatus: { request: named, reply: reply() },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof reimbursementActions> {}
}

declare module './bill-list' {
  interface ListStatistics extends Partial<ReimbursementTotals> {}
}
