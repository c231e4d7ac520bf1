/** What the detail pages of all kinds of bill share: the request that loads one and the standard operations on it. */
import { postHttp } from '@/app/core/http'
import { usePage } from '@/app/platform/page'
import { auditedOperations, type AuditedRequests } from '@/app/ui/detail/audited-operations'
import type { DetailOperations } from '@/app/ui/detail/operations'
import { useDetail, type DetailOptions } from '@/app/ui/detail/use-detail'
import type { FlowType } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import type { BillInfo } from '@/protocol/finance/bill-detail'

/** Delete, pass, reject, change status, restore and revoke. `own` has the requests that a kind makes in its own way. */
export function billOperations(
  { id, flow_type }: { id: number; flow_type: number },
  own?: Partial<AuditedRequests>,
): DetailOperations {
  const bill = { bill_id: id, flow_type }
  return auditedOperations({
    noun: '账单',
    remove: () => postHttp(FinanceServiceUrl, { action: 'DeleteBill', ...bill }),
    audit: (decision) => postHttp(FinanceServiceUrl, { action: 'AuditBill', ...bill, ...decision }),
    changeStatus: () => postHttp(FinanceServiceUrl, { action: 'BillChangeStatus', ...bill }),
    restore: () => postHttp(FinanceServiceUrl, { action: 'RestoreBill', ...bill }),
    revokeAudit: (audit_type) => postHttp(FinanceServiceUrl, { action: 'AuditRevoke', bill_id: id, audit_type }),
    ...own,
  })
}

interface BillDetailOptions extends Omit<DetailOptions<never, BillInfo>, 'load' | 'record' | 'changes'> {
  /** The page's one kind of bill, whatever the query says. */
  flowType?: FlowType
}

/** Loads the bill that the query's `id` and `flow_type` name. The page's own `operations` join the standard ones. */
export function useBillDetail(options: BillDetailOptions) {
  const { query } = usePage<'billDetail'>()
  const { id = '' } = query
  const flow_type = options.flowType ?? query.flow_type
  return useDetail({
    reloadOn: ['Bill_Detail_Page_Refresh'],
    changes: ['bill'],
    ...options,
    load: () => postHttp(FinanceServiceUrl, { action: 'GetBillInfo', bill_id: id, flow_type }),
    record: (reply) => reply.info,
    operations: (bill) => ({ ...billOperations(bill), ...options.operations?.(bill) }),
  })
}
