/** Reads a photo of an invoice into the fields of an invoice form. */
import { matchInvoiceType, SCANS, useRecognition } from '@/app/features/tools/recognition'
import { INVOICE_TYPE } from '@/domain/invoiced-bills'
import { named, type Named } from '@/domain/master-data'
import { withoutUndefined } from '@/domain/records'
import { isBlankOrZero } from '@/domain/values'
import { useCategoryList } from '../category-list'

export interface InvoiceReading {
  /** Only what was found. */
  fields: Partial<Record<'amount' | 'date' | 'invoice_no' | 'invoice_title' | 'tax_number', string>>
  category: Named | undefined
  photo: File
}

const found = (text: string) => (isBlankOrZero(text) ? undefined : text)

export function useInvoiceScan(
  scan: 'invoice' | 'billInvoice',
  invoiceType: () => number,
  fill: (reading: InvoiceReading) => void | Promise<void>,
) {
  const types = useCategoryList('invoicetype')
  let former = { title: '', tax: '' }
  return useRecognition(SCANS[scan], (invoice, photo) => {
    // The invoice names two parties; the counterparty is the one that is not the company itself.
    const party = invoiceType() === INVOICE_TYPE.Purchase ? invoice.seller : invoice.buyer
    // A person or a school has no tax number, and must not get the one from the previous photo.
    const isOther = !isBlankOrZero(party.title) && party.title !== former.title
    const noTax = isOther && !isBlankOrZero(former.tax) ? '' : undefined
    if (isOther || party.tax) former = party
    const fields = withoutUndefined({
      amount: found(invoice.amount),
      date: found(invoice.date),
      invoice_no: found(invoice.invoice_no),
      invoice_title: found(party.title),
      tax_number: found(party.tax) ?? noTax,
    })
    const type = matchInvoiceType(types.value, invoice.invoice_name, invoice.fullText)
    return fill({ fields, category: named(type?.category_id, type?.category_name), photo })
  })
}

export type InvoiceScan = ReturnType<typeof useInvoiceScan>
