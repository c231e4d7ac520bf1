/** What the forms of this feature are handed, and what they answer. */
import type { AuditItem } from '@/protocol/company/audit-settings'

/** Who audits and who gets a copy: the part that a whole flow and one of its items have in common. */
export interface AuditRule extends Pick<
  AuditItem,
  'is_one_approve' | 'user_list' | 'auth_group_user_list' | 'cc_user_list'
> {
  audit_in_order: number
  is_cc_to_creator: number
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    addWorkerGroup: { query: { id: number }; answer: { return_type: 'refresh' } }
    auditSetDetail: { query: { workflow_type: number }; answer: { return_type: 'refresh' } }
    /** The item itself goes by `auditItemData`. */
    auditProjectSetManage: {
      query: { is_alone_setting: number; no_copies?: 1 }
      answer: { return_type: 'audit_project_type' } & AuditRule
    }
  }
}

declare module '@/app/platform/storage' {
  interface Stored {
    auditItemData: AuditItem
  }
}
