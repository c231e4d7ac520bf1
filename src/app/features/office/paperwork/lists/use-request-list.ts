import { postHttp } from '@/app/core/http'
import { idIn } from '@/app/platform/address'
import { usePage } from '@/app/platform/page'
import { dateRange, keyword } from '@/app/ui/list/filters'
import { useSearchList } from '@/app/ui/list/use-search-list'
import type { RequestListCode } from '@/domain/paperwork'
import { WorkflowServiceUrl } from '@/domain/services'

/** One of the three lists of requests, of the page's template or of all. */
export function useRequestList(status_1: RequestListCode) {
  const module_id = idIn(usePage<'workFlowList' | 'auditWorkFlowList' | 'checkedWorkFlowList'>().query.module_id)
  const list = useSearchList({
    fixed: () => ({ module_id, status_1 }),
    filters: [keyword(), dateRange('提交日期', 'start_time', 'end_time', { refusal: '日期不能只选一个' })],
    reset: 'ends',
    load: (fields) => postHttp(WorkflowServiceUrl, { action: 'GetWorkflowInstanceList', ...fields }),
    rows: (reply) => reply.WorkflowInstanceList,
    reloadOn: ['Workflow_List_Page_Refresh', 'refresh_workflow_list'],
    tell: false,
  })
  return { list, module_id }
}
