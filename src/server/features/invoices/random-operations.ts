import { invoiceTypeOf } from '@/domain/invoiced-bills'
import { INVOICE_STATUS } from '@/domain/invoices'
import { InvoiceServiceUrl } from '@/domain/services'
import type { Bill } from '@/server/db/tables/bills'
import type { Books } from '@/server/testing/books'
import type { Dice, RandomOperations } from '@/server/testing/random-operation'
import { INVOICED_KINDS } from './invoiceable'
import { invoiceRecords } from './invoices'

const isSale = (bill: Bill) => INVOICED_KINDS.includes(bill.flowType) && bill.amount > 0

function shareOf(dice: Dice, bill: Bill) {
  const amount = dice.amount(bill.amount)
  return { amount, invoice_amount: amount, invoice_data_ids: bill.id }
}

function invoice(books: Books, dice: Dice) {
  const bill = dice.bill(isSale)
  return (
    bill &&
    books.owner.send(InvoiceServiceUrl, {
      action: 'SaveInvoice',
      ...shareOf(dice, bill),
      invoice_type: invoiceTypeOf(bill.flowType),
      status: INVOICE_STATUS.Opened,
      payee_id: bill.counterpartyId ?? 0,
      category_id: books.subject('收据'),
      invoice_title: '抬头',
      date: bill.date,
    })
  )
}

export default {
  operations: {
    invoice,
    deleteInvoice({ owner }, dice) {
      const invoiceId = dice.pick(invoiceRecords.all(owner.book))?.id
      return invoiceId ? owner.send(InvoiceServiceUrl, { action: 'DeleteInvoice', invoiceId }) : undefined
    },
  },
} satisfies RandomOperations
