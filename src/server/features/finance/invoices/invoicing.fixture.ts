/** Short ways to invoice and to read the figures over HTTP, all in the sales direction unless told otherwise. */
import { InvoiceServiceUrl, FinanceServiceUrl } from '@/domain/services'
import type { RequestOf } from '@/protocol/declare'
import type { invoiceActions } from '@/protocol/finance/invoices'
import type { Member } from '@/server/demo/client'
import { openBooks, type BillFields } from '@/server/testing/books'
import type { TestServer } from '@/server/testing/test-server'

type Fields<Name extends keyof typeof invoiceActions> = Partial<RequestOf<(typeof invoiceActions)[Name]>>
type Shares = [billId: number, amount: number][]

export function linesOf(shares: Shares) {
  return {
    amount: shares.reduce((sum, [, amount]) => sum + amount, 0),
    invoice_data_ids: shares.map(([id]) => id).join(),
    invoice_amount: shares.map(([, amount]) => amount).join(),
  }
}

export async function openInvoicing(server: TestServer) {
  const books = await openBooks(server)
  const { owner, customer: payee_id } = books
  const face = { category_id: books.subject('增值税专用发票'), invoice_title: '甲公司', date: '2025-04-01' }
  const request = (shares: Shares, fields: Fields<'SaveInvoice'> = {}) =>
    ({ action: 'SaveInvoice', invoice_type: 1, status: 1, payee_id, ...face, ...linesOf(shares), ...fields }) as const
  const waiting = (fields: Fields<'GetInvoiceUnOpenedList'> = {}, by: Member = owner) =>
    by.ok(InvoiceServiceUrl, { action: 'GetInvoiceUnOpenedList', invoice_type: 1, sort_order: 2, ...fields })

  return {
    ...books,
    face,
    request,
    waiting,
    sell: (amount: number, fields?: BillFields) => books.earn({ amount, payee_id, ...fields }),
    async owed(amount: number) {
      const debt = { amount, payee_id, date: '2025-03-20', category_id: books.subject('销售收入') }
      return (await owner.ok(FinanceServiceUrl, { action: 'SaveReceivable', ...debt })).bill_id
    },
    issue: async (shares: Shares, fields?: Fields<'SaveInvoice'>) =>
      (await owner.ok(InvoiceServiceUrl, request(shares, fields))).invoiceId,
    invoice: async (invoiceId: number, by: Member = owner) =>
      (await by.ok(InvoiceServiceUrl, { action: 'GetInvoiceInfo', invoiceId })).InvoiceInfo,
    invoices: (fields: Fields<'GetInvoiceList'> = {}, by: Member = owner) =>
      by.ok(InvoiceServiceUrl, { action: 'GetInvoiceList', invoice_type: 1, status: 1, ...fields }),
    /** What each listed bill waits for, oldest first. */
    left: async (fields?: Fields<'GetInvoiceUnOpenedList'>) =>
      (await waiting(fields)).unopened_list.map((bill) => Number(bill.unopened_amount)),
  }
}
