/** A photo of the invoice: it is read into the record, and uploaded as the invoice's picture. */
import { computed, shallowRef } from 'vue'
import { matchInvoiceType, SCANS, useRecognition, type ScannedInvoice } from '@/app/features/recognition'
import { showTip, withLoading } from '@/app/platform/feedback'
import { uploadAttachment } from '@/app/ui/attachments/upload'
import { INVOICE_TYPE } from '@/domain/invoiced-bills'
import { m_isEmptyStr } from '@/domain/values'
import { useCategoryList } from '../category-list'
import type { InvoiceRecord } from './invoice-record'

const BYTES_PER_KB = 1024

export function useInvoicePhoto(record: InvoiceRecord) {
  const types = useCategoryList('invoicetype')
  const upload = shallowRef<{ status: 'sending' | 'failed'; photo: File }>()

  /** The invoice names two parties; the counterparty is the one that is not the company itself. */
  function fill({ amount, invoice_no, date, buyer, seller, invoice_name, fullText }: ScannedInvoice) {
    const { title, tax } = record.invoice_type === INVOICE_TYPE.Purchase ? seller : buyer
    const read = Object.entries({ amount, invoice_no, date, invoice_title: title, tax_number: tax })
    Object.assign(record, Object.fromEntries(read.filter(([, value]) => !m_isEmptyStr(value))))

    const hasType = ![record.category_id, record.category_name].some(m_isEmptyStr)
    const type = hasType ? undefined : matchInvoiceType(types.value, invoice_name, fullText)
    if (type) Object.assign(record, { category_id: String(type.category_id), category_name: type.category_name })
  }

  async function send(photo: File) {
    upload.value = { status: 'sending', photo }
    const result = await withLoading(uploadAttachment(photo), '图片上传中...')
    if (result.path === undefined) {
      upload.value = { status: 'failed', photo }
      return showTip(result.message || '发票图片上传失败')
    }
    upload.value = undefined
    const filesize = String(Math.floor(photo.size / BYTES_PER_KB))
    Object.assign(record, { filepath: result.path, filename: photo.name, filesize })
  }

  const scan = useRecognition(SCANS.billInvoice, (invoice, photo) => {
    fill(invoice)
    return send(photo)
  })

  return {
    scan,
    picture: computed(() => scan.overlay.imageUrl || record.filepath),
    uploadStatus: computed(() => upload.value?.status),
    retry: () => upload.value?.status === 'failed' && send(upload.value.photo),
  }
}

export type InvoicePhoto = ReturnType<typeof useInvoicePhoto>
