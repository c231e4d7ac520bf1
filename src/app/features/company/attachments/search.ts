/** The search over attachments, which the manager and the download page each have. */
import { h, shallowRef } from 'vue'
import { postHttp } from '@/app/core/http'
import { dateRange, keyword, textFilter } from '@/app/ui/list/filters'
import { useSearch, type Search } from '@/app/ui/list/use-search'
import { useSearchList } from '@/app/ui/list/use-search-list'
import { FinanceServiceUrl } from '@/domain/services'
import type { attachmentActions } from '@/protocol/company/attachments'
import type { RequestOf } from '@/protocol/declare'
import { OWNER_KINDS } from './owner-kinds'
import OwnerKindRow from './OwnerKindRow.vue'

export type Criteria = RequestOf<typeof attachmentActions.GetAttachList>

export const LIST_FAILURE = '获取附件列表失败'

export function fetchAttachments(criteria: Criteria) {
  return postHttp(FinanceServiceUrl, {
    action: 'GetAttachList',
    keyword: '',
    start_time: '',
    end_time: '',
    ...criteria,
  })
}

function ownerKind() {
  const filter = textFilter('attach_type', '请选择附件类型')
  const kind = filter.value
  return {
    ...filter,
    row: () => h(OwnerKindRow, { modelValue: kind.value, 'onUpdate:modelValue': (chosen) => (kind.value = chosen) }),
    summary: () => [OWNER_KINDS[Number(kind.value)]],
  }
}

/** `criteria` are those of the last search made, not of what is being typed in the drawer. */
export function useAttachmentSearch() {
  const filters = [
    keyword('请输入文件名关键词'),
    dateRange('上传日期', 'start_time', 'end_time', { half: 'send' }),
    ownerKind(),
  ]
  const criteria = shallowRef<Criteria>({})
  const search: Search = useSearch(filters, () => (criteria.value = Object.assign({}, ...search.fields())), {
    summaryTap: 'nothing',
  })
  return { search, criteria }
}

export function useAttachmentList(criteria: () => Criteria) {
  return useSearchList({
    fixed: criteria,
    load: fetchAttachments,
    rows: (reply) => reply.AttachList,
    reloadWhen: criteria,
    fallback: LIST_FAILURE,
  })
}
