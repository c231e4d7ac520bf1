import { logActions } from '@/protocol/company/log'
import { refuse } from '@/server/db/refusal'
import { can, requireRight } from '@/server/engines/access'
import { logPage } from '@/server/engines/log'
import { accessToRecord } from '@/server/engines/record-access'
import { action } from '@/server/http/action'

/** Whoever may see a record may read its log; the right to the whole log covers every record's. */
export const getLogList = action(logActions.GetLogList, {
  right: 'by record',
  run(caller, { bill_id, data_id, keyword, pageIndex, pageSize }) {
    const recordId = bill_id ?? data_id
    const record = recordId === null ? undefined : accessToRecord(caller, recordId)
    if (recordId === null) requireRight(caller, 'user_log', 'show')
    else if (!record?.isVisible && !can(caller, 'user_log', 'show')) refuse('没有查看该记录日志的权限')
    return logPage(caller.book, { recordId: record?.id ?? recordId, keyword, pageIndex, pageSize })
  },
})
