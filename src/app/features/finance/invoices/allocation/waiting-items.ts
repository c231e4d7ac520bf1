/** A counterparty's waiting bills as the items of an allocation, whether for an invoice or for a hedge. */
import { postHttp } from '@/app/core/http'
import { openItemRows, useAllocation } from '@/app/ui/allocation/use-allocation'
import type { AllocationWording } from '@/app/ui/allocation/wording'
import { WAITING_ORDER } from '@/domain/invoices'
import type { Numeric } from '@/domain/money'
import { InvoiceServiceUrl } from '@/domain/services'
import type { WaitingBill } from '@/protocol/finance/invoices'
import { openerOf } from '../links'

const OLDEST_BILLS = { sort_order: WAITING_ORDER.OldestFirst, pageIndex: 1, pageSize: 100 }

export function requestWaitingBills(party: { invoice_type: number; payee_id: number }) {
  return postHttp(InvoiceServiceUrl, { action: 'GetInvoiceUnOpenedList', ...party, ...OLDEST_BILLS })
}

export function itemOf(bill: WaitingBill) {
  return { ...bill, id: bill.data_id, category_name: bill.data_type_name }
}

export function useWaitingItems(options: { limit: () => Numeric; wording: AllocationWording; kindLabel?: string }) {
  return useAllocation<ReturnType<typeof itemOf>>({
    ...options,
    balance: (bill) => bill.unopened_amount,
    rows: openItemRows(options.kindLabel),
    opener: (bill) => openerOf(bill.id, bill.data_type_id),
  })
}
