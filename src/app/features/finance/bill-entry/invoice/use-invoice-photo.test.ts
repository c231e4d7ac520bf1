import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { INVOICE_TYPE } from '@/domain/invoiced-bills'
import { invoiceRecord } from './invoice-record'
import { useInvoicePhoto } from './use-invoice-photo'

vi.mock('./use-invoice-scan', () => ({ useInvoiceScan: () => ({ overlay: reactive({ imageUrl: '' }) }) }))

test('a new photo that is never uploaded does not leave the invoice with the former one', () => {
  const record = reactive(invoiceRecord(INVOICE_TYPE.Sales, { filepath: '/files/a.jpg', invoice_no: '12345678' }))
  const { scan } = useInvoicePhoto(record)
  expect(record.filepath).toBe('/files/a.jpg')
  scan.overlay.imageUrl = 'blob:another'
  expect(record).toMatchObject({ filepath: '', invoice_no: '12345678' })
})
