import { fieldTabs } from '@/app/ui/list/tools'
import { PAYMENT_FILTER } from '@/domain/reimbursements'

export function paymentTabs() {
  return fieldTabs('status', [
    { label: '全部', value: undefined },
    { label: '待报销', value: PAYMENT_FILTER.Open },
    { label: '已报销', value: PAYMENT_FILTER.Paid },
  ])
}
