/** What the forms of debts, advances, petty cash and write-offs have in common besides their values. */
import { postHttp } from '@/app/core/http'
import { useAttachments } from '@/app/ui/attachments/use-attachments'
import { useCustomFields } from '@/app/ui/form/use-custom-fields'
import type { RecordLoad } from '@/app/ui/form/use-record-load'
import type { AttributeChannel, FlowType } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import type { BillInfo } from '@/protocol/finance/bill-detail'
import type { Success } from '@/protocol/declare'
import type { useInvoice } from './invoice/use-invoice'

/** How they end a successful save. */
export const SAVED = { success: '保存成功', changes: ['bill'] } as const

/** Loads the bill to edit. A new bill has the id 0, and nothing to load. */
export function storedBill(
  id: number,
  flowType: FlowType,
  fill: (bill: BillInfo) => void,
): RecordLoad<Success & { info: BillInfo }> {
  return {
    when: id > 0,
    request: () => postHttp(FinanceServiceUrl, { action: 'GetBillInfo', bill_id: id, flow_type: flowType }),
    fill: ({ info }) => fill(info),
    refusal: 'tip',
  }
}

interface AnnexOptions {
  /** Of the custom fields; without it there are none. */
  channel: AttributeChannel | undefined
  id?: number
  invoice?: ReturnType<typeof useInvoice>
}

/** What goes with a bill besides its own values: custom fields, perhaps an invoice, and attachments. */
export function useAnnexes({ channel, id, invoice }: AnnexOptions) {
  const custom = channel ? useCustomFields(channel, id) : undefined
  const attachments = useAttachments()
  return {
    custom,
    invoice,
    attachments,
    checks: [custom?.check, invoice?.checkWhenNeeded, attachments.check].filter((check) => check !== undefined),
    /** Without those of the invoice, which only some actions take. */
    fields: () => ({ ...custom?.fields(), ...attachments.fields() }),
    fill(bill: BillInfo) {
      invoice?.fill(bill)
      attachments.fill(bill.attach_list)
    },
    reset() {
      for (const block of [custom, invoice, attachments]) block?.reset()
    },
  }
}

export type Annexes = ReturnType<typeof useAnnexes>
