/** Approval templates, and the requests that go through their approvers. */
import { z } from 'zod'
import type { ApprovalMode } from '@/domain/audit'
import { REQUEST_LIST, type RequestStatus } from '@/domain/paperwork'
import { WorkflowServiceUrl } from '@/domain/services'
import { attachmentFields } from '../company/attachments'
import { decisionFields, type AuditTrail, type Revised } from '../company/audit'
import { postedItems, postedRouting, type AuditSetting } from '../company/audit-settings'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, id, idList, json, oneOf, optionalId, paging, text } from '../fields'
import {
  commentForm,
  filledForm,
  GetIconList,
  templateForm,
  templateId,
  templateSearch,
  type EntryInfo,
  type EntryRow,
  type Template,
  type TemplateField,
  type Retired,
  type TemplateRow,
} from './paperwork'

const MAX_BATCH = 1000

/** Who approves a template's requests: overall, and by the applicant's department. */
export interface ApprovalSetting extends Pick<
  AuditSetting,
  | 'is_one_approve'
  | 'audit_in_order'
  | 'audit_user_list'
  | 'auth_group_user_list'
  | 'audit_mode'
  | 'is_deptproject_alone'
  | 'dept_audit_user_list'
> {
  audit_employee_list: unknown[]
}

export interface ApprovalTemplate extends Template {
  /** A system template has none. */
  audit_setting?: ApprovalSetting
}

export interface RequestRow extends EntryRow, Revised {
  status: RequestStatus
  status_cn: string
  has_msg: 0 | 1
}

export interface RequestInfo extends RequestRow, EntryInfo, AuditTrail {
  /** 0 when nobody is to approve it. */
  is_one_approve: ApprovalMode | 0
  audit_in_order: 0 | 1
}

const postedSetting = postedRouting.extend({ dept_audit_user_list: postedItems })
export type PostedApprovalSetting = z.output<typeof postedSetting>

const requestId = z.object({ instance_id: id('审批单') })

const requestSearch = z.object({
  ...paging,
  module_id: optionalId('模版'),
  status_1: oneOf(Object.values(REQUEST_LIST), '列表类型'),
  keyword: text('关键词'),
  start_time: blankable(date('开始日期')),
  end_time: blankable(date('结束日期')),
})
export type RequestSearch = z.output<typeof requestSearch>

export const approvalActions = declareActions(WorkflowServiceUrl, {
  GetIconList,
  GetWorkflowModuleMenu: {
    request: z.object({}),
    reply: reply<
      { WorkflowModuleList: (TemplateRow & { todo_count: number })[]; total_todo_count: number } & Retired
    >(),
  },
  GetWorkflowModuleList: {
    request: templateSearch,
    reply: reply<{ WorkflowModuleList: (TemplateRow & { has_audit_setting: '0' | '1' })[] }>(),
  },
  SelectSystemWorkflowModuleList: { request: templateSearch, reply: reply<{ WorkflowModuleList: TemplateRow[] }>() },
  GetWorkflowModuleInfo: { request: templateId, reply: reply<{ WorkflowModuleInfo: ApprovalTemplate }>() },
  SaveWorkflowModule: {
    request: templateForm('approval').extend({ audit_setting: json(postedSetting, '审批规则') }),
    reply: reply<{ module_id: number }>(),
  },
  DeleteWorkflowModule: { request: templateId, reply: reply() },
  GetWorkflowFieldList: { request: templateId, reply: reply<{ WorkflowFieldList: TemplateField[] }>() },

  GetWorkflowInstanceList: {
    request: requestSearch,
    reply: reply<{ WorkflowInstanceList: RequestRow[]; RecordCount: number; todo_count: number; done_count: number }>(),
  },
  GetWorkflowInstanceInfo: { request: requestId, reply: reply<{ WorkflowInstanceInfo: RequestInfo }>() },
  SaveWorkflowInstance: {
    /** The attachment lists only repeat the files of the fields, and are not read. */
    request: z.object({ instance_id: optionalId('审批单'), ...filledForm, ...attachmentFields }),
    reply: reply<{ instance_id: number }>(),
  },
  AuditWorkflowInstance: {
    request: z.object({
      ...decisionFields,
      instance_id: optionalId('审批单'),
      instance_ids: idList('审批单').refine((ids) => ids.length <= MAX_BATCH, `一次最多审核${MAX_BATCH}条数据`),
      /** Of `instance_ids`, entry for entry. */
      revisions: idList('单据版本'),
    }),
    reply: reply(),
  },
  ChangeWorkflowInstanceStatus: { request: requestId, reply: reply() },
  DeleteWorkflowInstance: { request: requestId, reply: reply() },
  SaveWorkflowMessage: { request: commentForm.extend(requestId.shape), reply: reply() },
})

declare module '../declare' {
  interface WorkflowService extends Declared<typeof approvalActions> {}
}
