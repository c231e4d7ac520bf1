/** What an approver's lists share. Each has a search drawer of its own. */
import { shallowRef } from 'vue'
import { figureIn } from '@/app/core/formatters'
import { postHttp } from '@/app/core/http'
import { accepted } from '@/app/core/replies'
import { counterparty, department, handler, project } from '@/app/features/tools/pickers'
import type { Choice } from '@/app/ui/controls/choice'
import { billDates, choice, keyword } from '@/app/ui/list/filters'
import { UserServiceUrl } from '@/domain/services'

function auditKind() {
  const kinds = shallowRef<Choice<number>[]>([])
  void accepted(postHttp(UserServiceUrl, { action: 'GetAuditTypeList' }), { offline: false }).then((reply) => {
    kinds.value = reply?.AuditTypeList.map((kind) => ({ label: kind.audit_type_name, value: kind.audit_type_id })) ?? []
  })
  return choice('审核类型', 'audit_type', kinds, { whileEmpty: '审核类型数据加载中' })
}

export function useInboxSearch() {
  return {
    filters: [keyword(), auditKind(), counterparty(), project(), department(), handler(), billDates()],
    emptySearch: 'keeps',
    reloadOn: ['Audit_List_Page_Refresh'],
  } as const
}

export const recordCount = (reply?: { RecordCount: number }) => `共${figureIn(reply, 'RecordCount', '0')}条审核记录`
