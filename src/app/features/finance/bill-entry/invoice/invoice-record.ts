/** The invoice that goes with a bill, as it travels to the link page, back to the form and on to the back end. */
import { INVOICE_TYPE } from '@/domain/invoiced-bills'
import { keysOf } from '@/domain/records'

const BLANK = {
  filepath: '',
  filename: '',
  /** In KB. */
  filesize: '',
  amount: '',
  category_name: '',
  category_id: '0',
  invoice_title: '',
  tax_number: '',
  invoice_no: '',
  date: '',
}

export type InvoiceRecord = typeof BLANK & {
  invoice_type: number
  /** Only an invoice that is stored with the bill has one. */
  id?: number
}

declare module '@/app/platform/events' {
  interface Events {
    [channel: `${string}addInvoice`]: InvoiceRecord
  }
}

/** Takes from `source` what an invoice record has, and starts blank for the rest. */
export function invoiceRecord(invoice_type: number, source: object = {}): InvoiceRecord {
  const given = new Map<string, unknown>(Object.entries(source))
  const record: InvoiceRecord = { invoice_type, ...BLANK, id: Number(given.get('id')) || undefined }
  for (const key of keysOf(BLANK)) {
    const value = given.get(key)
    if (typeof value === 'string' || typeof value === 'number') record[key] = String(value)
  }
  return record
}

/** An address that was typed may hold anything, or nothing. */
export function parseInvoiceRecord(text = ''): InvoiceRecord {
  try {
    const source = JSON.parse(text)
    return invoiceRecord(Number(source.invoice_type) || INVOICE_TYPE.Sales, source)
  } catch {
    return invoiceRecord(INVOICE_TYPE.Sales)
  }
}
