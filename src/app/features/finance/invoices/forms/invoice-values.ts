/** What the three invoice forms hold, and where they start from. */
import type { QueryOf } from '@/app/platform/address'
import { today } from '@/domain/dates'
import { invoiceSideOf, type InvoiceType } from '@/domain/invoices'
import { named, type Named } from '@/domain/master-data'
import { toMoney } from '@/domain/money'
import type { InvoiceInfo, WaitingBill } from '@/protocol/finance/invoices'
import type { BillChoice, ChosenBill } from '../allocation/chosen-bills'

export interface InvoiceValues {
  type: InvoiceType
  counterparty?: Named
  amount: string
  bills: ChosenBill[]
  date: string
  category?: Named
  invoice_title: string
  tax_number: string
  invoice_no: string
  project?: Named
  remark: string
}

export function valuesOfQuery(query: QueryOf<'addInvoiceSales'>): InvoiceValues {
  return {
    type: invoiceSideOf(query.invoice_type).type,
    counterparty: named(Number(query.customer_id), query.customer_name),
    amount: query.amount ?? '',
    bills: [],
    date: today(),
    invoice_title: '',
    tax_number: '',
    invoice_no: '',
    project: named(Number(query.project_id), query.project_name),
    remark: '',
  }
}

/** Without the amount and the bills, which each form takes in its own way. */
export function valuesOfRecord(invoice: InvoiceInfo): Omit<InvoiceValues, 'amount' | 'bills'> {
  const { date, invoice_title, tax_number, invoice_no, remark } = invoice
  return {
    type: invoice.invoice_type,
    counterparty: named(invoice.payee_id, invoice.payee_name),
    date,
    category: named(invoice.category_id, invoice.category_name),
    invoice_title,
    tax_number,
    invoice_no,
    project: named(invoice.project_id, invoice.project_name),
    remark,
  }
}

export function valuesOfChoice(choice: BillChoice | undefined): Partial<InvoiceValues> {
  if (!choice) return {}
  const counterparty = named(choice.payee_id, choice.payee_name)
  return { counterparty, amount: choice.amount, bills: choice.checkInvoiceBillList }
}

/** An invoice for all that one listed bill waits for. The row travels in the address, which may hold anything. */
export function valuesOfBill(json = ''): Partial<InvoiceValues> {
  try {
    const bill: WaitingBill = JSON.parse(json)
    const amount = toMoney(bill.unopened_amount)
    const bills = [{ id: bill.data_id, data_type_id: bill.data_type_id, select_amount: amount }]
    return { amount, bills, project: named(bill.project_id, bill.project_name) }
  } catch {
    return {}
  }
}
