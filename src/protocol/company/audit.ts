/** What the detail of an audited record carries, and the lists and decisions of an approver. */
import { z } from 'zod'
import { VERDICT, type TodoGroupId, type VerdictName } from '@/domain/audit'
import type { Money } from '@/domain/money'
import { FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, id, json, oneOf, optionalId, paging, text } from '../fields'
import type { Attachment } from './attachments'

const MAX_BATCH = 1000

/** The operations that a record offers. Only the text "1" grants one. */
export type ActionList<Operation extends string = string> = Partial<Record<Operation, '0' | '1'>>

/** Someone who has yet to audit a record. */
interface TodoEntry {
  audit_name: string
  step_name: string
}

/** A decision made on a record. */
export interface DoneEntry {
  audit_name: string
  operate_command: VerdictName
  audit_time: string
  remark: string
  is_audit_revoke: 0 | 1
  /** The record's kind, sent back to revoke the decision. */
  audit_type: number
  /** Pictures given with it, which no page of the app can send. */
  attach_list?: Attachment[]
}

/** A decision sends back the `revision` that the approver read, and is refused if the record has changed since. */
export interface Revised {
  revision: number
}

export interface AuditTrail extends Revised {
  todo_list: TodoEntry[]
  done_list: DoneEntry[]
}

export interface InboxRow extends Revised {
  target_id: number
  flow_type: number
  audit_type: number
  audit_type_cn: string
  category_name: string
  amount: Money
  /** Only of a foreign currency. */
  currency_symbol: string
  /** The amount in the base currency, for adding up. */
  base_amount: Money
  date: string
  payee_name: string
  project_name: string
  sponsor_name: string
  remark: string
  add_time: string
}

export interface LaterRow extends InboxRow {
  /** How far the audit has come. */
  status_cn: string
}

export interface DoneRow extends InboxRow {
  /** The decision's own id: one record can be decided more than once. */
  id: number
  operate_command: VerdictName
  audit_remark: string
  audit_time: string
}

export interface TodoGroup {
  nav_id: TodoGroupId
  nav_name: string
  todo_count: number
}

export const verdict = oneOf(Object.values(VERDICT), '审核结果')
const auditRemark = text('审核备注')
export const revision = optionalId('单据版本')

/** Spread into the request that passes or rejects one record. */
export const decisionFields = { auditType: verdict, remark: auditRemark, revision }
export type Decision = z.output<z.ZodObject<typeof decisionFields>>

const inboxFilters = z.object({
  ...paging,
  keyword: text('关键词'),
  audit_type: optionalId('审核类型'),
  payee_id: optionalId('来往单位'),
  project_id: optionalId('项目'),
  department_id: optionalId('部门'),
  sponsor_id: optionalId('经手人'),
  start_time: blankable(date('开始日期')),
  end_time: blankable(date('结束日期')),
})
export type InboxFilters = z.output<typeof inboxFilters>

const batch = z
  .array(z.object({ audit_type: id('审核类型'), target_id: id('单据'), revision }, { error: '审核数据不正确' }), {
    error: '审核数据不正确',
  })
  .min(1, '请选择要审核的数据')
  .max(MAX_BATCH, `一次最多审核${MAX_BATCH}条数据`)

export const inboxActions = declareActions(UserServiceUrl, {
  GetTodoNav: { request: z.object({}), reply: reply<{ TodoNav: TodoGroup[] }>() },
  GetAuditTypeList: {
    request: z.object({}),
    reply: reply<{ AuditTypeList: { audit_type_id: number; audit_type_name: string }[] }>(),
  },
  GetTodoList: { request: inboxFilters, reply: reply<{ TodoList: InboxRow[]; RecordCount: number }>() },
  GetAllTodoList: { request: inboxFilters, reply: reply<{ TodoList: LaterRow[]; RecordCount: number }>() },
  GetDoneList: {
    request: inboxFilters.extend({ status: blankable(oneOf([0, VERDICT.Pass, VERDICT.Reject], '审核结果')) }),
    reply: reply<{ DoneList: DoneRow[]; RecordCount: number }>(),
  },
  AccountBatchAudit: {
    request: z.object({ op_type: verdict, todo_list: json(batch, '审核数据'), remark: auditRemark }),
    reply: reply(),
  },
})

export const revokeActions = declareActions(FinanceServiceUrl, {
  AuditRevoke: { request: z.object({ bill_id: id('单据'), audit_type: id('审核类型') }), reply: reply() },
})

declare module '../declare' {
  interface UserService extends Declared<typeof inboxActions> {}
  interface FinanceService extends Declared<typeof revokeActions> {}
}
