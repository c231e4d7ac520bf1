import { postHttp } from '@/app/core/http'
import { useSearchList } from '@/app/ui/list/use-search-list'
import { FinanceServiceUrl } from '@/domain/services'
import type { RequestOf } from '@/protocol/declare'
import type { Ageing, financeReportActions } from '@/protocol/reports/finance-reports'

export const VARIANTS = {
  receive: { action: 'GetReceivableAging', debt: '应收', party: '客户' },
  payable: { action: 'GetPayableAging', debt: '应付', party: '供应商' },
} as const

export interface AgeingTabProps {
  variant: (typeof VARIANTS)[keyof typeof VARIANTS]
  searchParams: Omit<RequestOf<typeof financeReportActions.GetReceivableAging>, 'tab' | 'pageIndex' | 'pageSize'>
}

export function useAgeingList<Row>(props: AgeingTabProps, tab: 1 | 2, rowsOf: (data: Ageing) => Row[] | undefined) {
  return useSearchList({
    fixed: () => ({ tab, ...props.searchParams }),
    load: (fields) => postHttp(FinanceServiceUrl, { action: props.variant.action, ...fields }),
    rows: ({ data }) => rowsOf(data) ?? [],
    reloadWhen: () => props.searchParams,
  })
}
