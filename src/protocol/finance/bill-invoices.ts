/** The invoices issued against a bill, and the hedges by which a negative bill lowers what others wait to invoice. */
import { z } from 'zod'
import type { Money } from '@/domain/money'
import { InvoiceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { id } from '../fields'
import type { InvoiceParticulars } from './invoices'

export interface BillInvoice extends InvoiceParticulars {
  /** The invoice, under either name. */
  id?: number
  invoice_id?: number
  /** 1 sales, 2 purchase. */
  invoice_type?: number
  /** The part of the invoice that falls on this bill. */
  amount: Money
  add_time: string
}

/** The bill at the other end of a hedge. */
export interface InvoiceHedge {
  hg_amount: Money
  /** Its kind as invoicing numbers it. */
  relation_type: number
  relation_id: number
  bill_date: string
  amount: Money
  amount_balance: Money
  invoice_unopened_amount: Money
  category_name: string
  remark: string
}

export interface BillInvoices {
  /** Whether it has written off debts, also those that the caller may not see. */
  is_receivablepayable_offset?: 0 | 1
  invoice_detail?: BillInvoice[]
  /** The hedges that this bill made. */
  invoice_hg_list?: InvoiceHedge[]
  /** The hedges made against this bill. */
  invoice_hg_by_list?: InvoiceHedge[]
}

export const billInvoiceActions = declareActions(InvoiceServiceUrl, {
  /** Undoes every hedge that one bill made. */
  MinusHGRevoke: { request: z.object({ data_id: id('账单编号'), data_type: id('账单类型') }), reply: reply() },
})

declare module '../declare' {
  interface InvoiceService extends Declared<typeof billInvoiceActions> {}
}
