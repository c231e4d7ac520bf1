import { expect, test } from 'vitest'
import { invoiceRecord, parseInvoiceRecord } from './invoice-record'

test('a record survives the trip through the address, its id included', () => {
  const record = invoiceRecord(2, { id: 9, amount: '12.50', category_id: 4, invoice_title: 'A&B "100%"' })
  expect(parseInvoiceRecord(JSON.stringify(record))).toEqual({ ...record, id: 9, category_id: '4' })
})

test.each([undefined, '{broken', 'null', '7', '{"amount":{},"other":1}'])('%s gives the empty record', (text) => {
  expect(parseInvoiceRecord(text)).toEqual(invoiceRecord(1))
})
