import { APPROVAL_MODE, ITEM_SCOPE, ROUTING } from '@/domain/audit'
import { M_FLOW_TYPE } from '@/domain/codes'
import { UserServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

export default [
  demoStep('setup', async ({ owner, bookkeeper }) => {
    const approvers = [{ user_id: owner.userId }, { user_id: bookkeeper.userId }]
    await owner.ok(UserServiceUrl, {
      action: 'SaveAuditUserGroup',
      group_name: '财务审核组',
      audit_user_list: JSON.stringify(approvers),
    })
    await owner.ok(UserServiceUrl, {
      action: 'SaveAuditSettingWithDeptProject',
      audit_setting: JSON.stringify({
        workflow_type: M_FLOW_TYPE.Expenditure,
        is_one_approve: APPROVAL_MODE.AnyOne,
        audit_in_order: 1,
        audit_user_list: approvers,
        is_cc_to_creator: 1,
        audit_mode: ROUTING.Overall,
        audit_type: ITEM_SCOPE.Department,
      }),
    })
  }),
]
