import { auditSettingActions } from '@/protocol/company/audit-settings'
import { allAuditKinds, flowOf, inboxKindOf, saveFlow } from '@/server/engines/audit'
import { writeLog } from '@/server/engines/log'
import { action } from '@/server/http/action'
import { fromAuditSetting, toAuditSetting, toFlowSummary } from '../flow-record'

export const getAuditSettingList = action(auditSettingActions.GetAuditSettingWithDeptProject, {
  right: ['audit_setting', 'show'],
  run({ book }) {
    const kinds = allAuditKinds()
    const tabs = [...new Set(kinds.map((kind) => kind.tab))]
    return {
      AuditSettingList: tabs.map((tab) => ({
        type: tab,
        workflow_list: kinds
          .filter((kind) => kind.tab === tab)
          .map((kind) => toFlowSummary(book, kind, flowOf(book, kind.code))),
      })),
    }
  },
})

export const getAuditSetting = action(auditSettingActions.GetAuditSetting, {
  right: ['audit_setting', 'show'],
  run: ({ book }, { workflow_type }) => ({
    audit_setting: toAuditSetting(book, inboxKindOf(workflow_type), flowOf(book, workflow_type)),
  }),
})

/** Documents already under way keep the plan that they were submitted with. */
export const saveAuditSetting = action(auditSettingActions.SaveAuditSettingWithDeptProject, {
  right: ['audit_setting', 'edit'],
  run(caller, { audit_setting }) {
    const { book } = caller
    const kind = inboxKindOf(audit_setting.workflow_type)
    saveFlow(book, kind.code, fromAuditSetting(book, audit_setting, flowOf(book, kind.code)))
    writeLog(caller, { operation: '编辑', detail: `修改${kind.name}的审核设置` })
  },
})
