import { navigateTo } from '@/app/platform/navigation'
import type { GridAction } from '@/app/ui/tabs/actions'
import type { InvoiceScope } from './scope'

/** With the counterparty known, a new invoice starts with the choice of its bills. */
export function addActions({ side, counterparty, project }: InvoiceScope): GridAction[] {
  const invoice_type = side.type
  const preset = {
    invoice_type,
    customer_id: counterparty?.id,
    customer_name: counterparty?.name,
    project_id: project?.id,
    project_name: project?.name,
  }
  return [
    {
      name: `新增${side.word}发票`,
      icon: 'ri-coupon-2-line',
      run: () =>
        counterparty
          ? navigateTo('checkInvoiceBill', {
              invoice_type,
              payee_id: counterparty.id,
              payee_name: counterparty.name,
              nextPage: 'addInvoiceSales',
            })
          : navigateTo('addInvoiceSales', preset),
    },
    {
      name: `预开${side.word}发票`,
      icon: 'ri-draft-line',
      tone: 'warning',
      run: () => navigateTo('addPreInvoiceSales', preset),
    },
  ]
}
