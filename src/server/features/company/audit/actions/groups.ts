import { auditSettingActions } from '@/protocol/company/audit-settings'
import { refuseTakenName } from '@/server/db/guards'
import { refuse } from '@/server/db/refusal'
import { containing, pageOf } from '@/server/db/search'
import { auditGroupRecords, auditGroups, isGroupInFlow } from '@/server/engines/audit'
import { editVersion, refuseStaleEdit } from '@/server/engines/edit-versions'
import { action } from '@/server/http/action'
import { rosterOf } from '../roster'

export const getAuditUserGroupList = action(auditSettingActions.GetAuditUserGroupList, {
  right: ({ is_selector }) => (is_selector ? 'none' : ['user_group', 'show']),
  run({ book }, { keyword, ...paging }) {
    const records = auditGroupRecords.all(book, containing(keyword, auditGroups.name))
    const { limit, offset } = pageOf(paging)
    const groups = records.slice(offset, offset + limit).map(rosterOf(book).group)
    return {
      GroupList: groups.map((group) => ({
        ...group,
        id: group.group_id,
        user_names: group.user_list.map((member) => member.user_name).join('、'),
      })),
      RecordCount: records.length,
    }
  },
})

export const getAuditUserGroupInfo = action(auditSettingActions.GetAuditUserGroupInfo, {
  right: ['user_group', 'show'],
  run({ book }, { group_id }) {
    const record = auditGroupRecords.get(book, group_id)
    return { GroupInfo: { ...rosterOf(book).group(record), ...editVersion(book, record, record) } }
  },
})

export const saveAuditUserGroup = action(auditSettingActions.SaveAuditUserGroup, {
  right: ({ group_id }) => ['user_group', group_id ? 'edit' : 'add'],
  run(caller, { group_id, group_name, audit_user_list }) {
    const { book } = caller
    const stored = auditGroupRecords.getOptional(book, group_id)
    if (stored) refuseStaleEdit(caller, stored, () => auditGroupRecords.get(book, stored.id))
    refuseTakenName(book, auditGroups, { name: group_name, of: stored })
    const values = { name: group_name, memberIds: rosterOf(book).checkedUsers(audit_user_list) }
    const group = stored ? auditGroupRecords.update(book, stored, values) : auditGroupRecords.insert(book, values)
    return { group_id: group.id }
  },
})

export const deleteAuditUserGroup = action(auditSettingActions.DeleteAuditUserGroup, {
  right: ['user_group', 'delete'],
  run({ book }, { group_id }) {
    const group = auditGroupRecords.get(book, group_id)
    if (isGroupInFlow(book, group.id)) refuse('该分组已用于审核设置，不能删除')
    auditGroupRecords.remove(book, group)
  },
})
