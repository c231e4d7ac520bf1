/** Who audits what: groups of approvers, and the flow of each kind of document. */
import { z } from 'zod'
import { APPROVAL_MODE, ITEM_SCOPE, ROUTING, type ApprovalMode, type ItemScope, type Routing } from '@/domain/audit'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, flag, id, json, oneOf, optionalId, paging, requiredText, text } from '../fields'

/** A person, by the id of their login account. */
export interface AuditMember {
  user_id: number
  user_name: string
}

export interface AuditGroup {
  group_id: number
  group_name: string
  user_list: AuditMember[]
}

export interface AuditGroupRow extends AuditGroup {
  id: number
  user_names: string
}

/** The approvers of one department or project. */
export interface AuditItem {
  item_id: number
  item_name: string
  is_one_approve?: ApprovalMode
  audit_in_order: 0 | 1
  user_list: AuditMember[]
  auth_group_user_list: AuditGroup[]
  cc_user_list: AuditMember[]
  is_cc_to_creator: 0 | 1
}

interface FlowOutline {
  workflow_type: number
  workflow_type_cn: string
  is_one_approve: ApprovalMode
  audit_in_order: 0 | 1
  audit_mode: Routing
  audit_type: ItemScope
}

export interface FlowSummary extends FlowOutline {
  audit_user_count: number
  cc_user_count: number
}

export interface FlowTab {
  type: string
  workflow_list: FlowSummary[]
}

export interface AuditSetting extends FlowOutline {
  audit_user_list: AuditMember[]
  auth_group_user_list: AuditGroup[]
  cc_user_list: AuditMember[]
  is_cc_to_creator: 0 | 1
  is_deptproject_alone: 0 | 1
  dept_audit_user_list: AuditItem[]
  project_audit_user_list: AuditItem[]
}

const MALFORMED = { error: '审核设置不正确' }

function listOf<Entry extends z.ZodType>(entry: Entry) {
  return z.array(entry, MALFORMED).default([])
}

/** Of an entry only the id counts: names and a group's members are always read afresh. */
const userIds = listOf(z.object({ user_id: id('员工') }, MALFORMED)).transform((members) => [
  ...new Set(members.map((member) => member.user_id)),
])
const groupIds = listOf(z.object({ group_id: id('审核人分组') }, MALFORMED)).transform((groups) => [
  ...new Set(groups.map((group) => group.group_id)),
])

const approvalMode = oneOf(Object.values(APPROVAL_MODE), '审核模式')
const ruleFields = {
  audit_in_order: flag('顺序审核'),
  auth_group_user_list: groupIds,
  cc_user_list: userIds,
  is_cc_to_creator: flag('抄送录入员'),
}

const postedItem = z.object(
  { ...ruleFields, item_id: id('部门或项目'), is_one_approve: blankable(approvalMode), user_list: userIds },
  MALFORMED,
)

export const postedItems = listOf(postedItem).transform((items) => [
  ...new Map(items.map((item) => [item.item_id, item])).values(),
])
export type PostedItem = z.output<typeof postedItem>

/** A flow without its items. */
export const postedRouting = z.object(
  {
    ...ruleFields,
    is_one_approve: approvalMode,
    audit_user_list: userIds,
    audit_mode: oneOf(Object.values(ROUTING), '部门/项目审核'),
    is_deptproject_alone: flag('单独设置'),
  },
  MALFORMED,
)

const postedSetting = postedRouting.extend({
  workflow_type: id('审核类型'),
  audit_type: oneOf(Object.values(ITEM_SCOPE), '审核类型'),
  /** The items of the chosen `audit_type`; those of the other stay as they are. */
  deptproject_audit_user_list: postedItems,
})
export type PostedAuditSetting = z.output<typeof postedSetting>

const groupId = z.object({ group_id: id('分组') })

export const auditSettingActions = declareActions(UserServiceUrl, {
  GetAuditUserGroupList: {
    request: z.object({ ...paging, keyword: text('关键词'), is_selector: flag() }),
    reply: reply<{ GroupList: AuditGroupRow[]; RecordCount: number }>(),
  },
  GetAuditUserGroupInfo: { request: groupId, reply: reply<{ GroupInfo: AuditGroup }>() },
  SaveAuditUserGroup: {
    request: z.object({
      group_id: optionalId('分组'),
      group_name: requiredText('分组名称', 50),
      audit_user_list: json(userIds, '分组成员'),
    }),
    reply: reply<{ group_id: number }>(),
  },
  DeleteAuditUserGroup: { request: groupId, reply: reply() },
  GetAuditSettingWithDeptProject: {
    request: z.object({}),
    reply: reply<{ AuditSettingList: FlowTab[] }>(),
  },
  GetAuditSetting: {
    request: z.object({ workflow_type: id('审核类型') }),
    reply: reply<{ audit_setting: AuditSetting }>(),
  },
  SaveAuditSettingWithDeptProject: {
    request: z.object({ audit_setting: json(postedSetting, '审核设置') }),
    reply: reply(),
  },
})

declare module '../declare' {
  interface UserService extends Declared<typeof auditSettingActions> {}
}
