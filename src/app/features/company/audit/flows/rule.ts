import { APPROVAL_MODE, ITEM_SCOPE, type ApprovalMode } from '@/domain/audit'
import type { AuditRule } from '../answers'

const ANY_ONE = {
  value: APPROVAL_MODE.AnyOne,
  label: '单人审核',
  summary: '单人模式',
  note: '注：单人审核时只需要任何一个审核人员审核即可通过',
}

export const MODES = [
  ANY_ONE,
  {
    value: APPROVAL_MODE.All,
    label: '多人审核',
    summary: '多人审核',
    note: '注：多人审核时需要所有审核人审核完才可通过',
  },
  {
    value: APPROVAL_MODE.ByGroup,
    label: '分组审核',
    summary: '分组模式',
    note: '注：按审核人分组审核时只需要同组中任何一个审核人员审核即可',
  },
]

/** An item that has chosen no mode is passed by any one approver. */
export const modeOf = (mode: ApprovalMode | undefined) => MODES.find(({ value }) => value === Number(mode)) ?? ANY_ONE

export const isByGroup = (rule: AuditRule) => modeOf(rule.is_one_approve).value === APPROVAL_MODE.ByGroup

export const SCOPES = {
  [ITEM_SCOPE.Department]: { value: ITEM_SCOPE.Department, label: '部门审核', listTitle: '部门审核列表' },
  [ITEM_SCOPE.Project]: { value: ITEM_SCOPE.Project, label: '项目审核', listTitle: '项目审核列表' },
}

/** The rule's own fields of a record, with those that it lacks as not set. */
export function ruleOf(source: Partial<AuditRule> = {}): AuditRule {
  return {
    is_one_approve: source.is_one_approve,
    audit_in_order: source.audit_in_order ?? 0,
    user_list: source.user_list ?? [],
    auth_group_user_list: source.auth_group_user_list ?? [],
    cc_user_list: source.cc_user_list ?? [],
    is_cc_to_creator: source.is_cc_to_creator ?? 0,
  }
}
