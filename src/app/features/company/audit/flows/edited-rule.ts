import { storage } from '@/app/platform/storage'
import type { OpenPicker, PickerPages } from '@/app/ui/picker/channel'
import type { AuditItem } from '@/protocol/company/audit-settings'
import type { AuditRule } from '../answers'
import { ruleOf } from './rule'

/** Opens the page of one department or project. Undefined when the user comes back without saving. */
export async function editedRule(
  open: OpenPicker,
  item: AuditItem,
  query: PickerPages['auditProjectSetManage']['query'],
): Promise<AuditRule | undefined> {
  storage.set('auditItemData', item)
  const answer = await open('auditProjectSetManage', query)
  return answer && ruleOf(answer)
}
