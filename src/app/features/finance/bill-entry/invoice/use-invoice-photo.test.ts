import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { INVOICE_TYPE } from '@/domain/invoiced-bills'
import { invoiceRecord } from './invoice-record'
import { useInvoicePhoto } from './use-invoice-photo'
import { useInvoiceScan } from './use-invoice-scan'

vi.mock('./use-invoice-scan', () => ({ useInvoiceScan: vi.fn(() => ({ overlay: reactive({ imageUrl: '' }) })) }))
vi.mock('@/app/ui/attachments/upload', () => ({ uploadAttachment: async () => ({ path: '/files/b.jpg' }) }))

test('a new photo that is never uploaded does not leave the invoice with the former one', () => {
  const record = reactive(invoiceRecord(INVOICE_TYPE.Sales, { filepath: '/files/a.jpg', invoice_no: '12345678' }))
  const { scan } = useInvoicePhoto(record)
  expect(record.filepath).toBe('/files/a.jpg')
  scan.overlay.imageUrl = 'blob:another'
  expect(record).toMatchObject({ filepath: '', invoice_no: '12345678' })
})

test('what a photo does not show is not taken from the photo before, unless it was corrected', () => {
  const record = reactive(invoiceRecord(INVOICE_TYPE.Purchase))
  useInvoicePhoto(record)
  const fill = vi.mocked(useInvoiceScan).mock.lastCall?.[2]
  const reading = { category: undefined, photo: new File([], 'b.jpg') }
  void fill?.({ ...reading, fields: { amount: '106.00', invoice_no: '12345678' } })
  expect(record).toMatchObject({ amount: '106.00', invoice_no: '12345678' })
  record.invoice_no = '12345679'
  void fill?.({ ...reading, fields: { date: '2024-03-05' } })
  expect(record).toMatchObject({ amount: '', invoice_no: '12345679', date: '2024-03-05' })
})
