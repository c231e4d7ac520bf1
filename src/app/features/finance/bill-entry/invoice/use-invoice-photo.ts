/** A photo of the invoice: it is read into the record, and uploaded as the invoice's picture. */
import { computed, shallowRef, watch } from 'vue'
import { showTip, withLoading } from '@/app/platform/feedback'
import { uploadAttachment } from '@/app/ui/attachments/upload'
import { kilobytesOf } from '@/domain/attachments'
import { keysOf } from '@/domain/records'
import { isBlankOrZero } from '@/domain/values'
import type { InvoiceRecord } from './invoice-record'
import { useInvoiceScan, type InvoiceReading } from './use-invoice-scan'

export function useInvoicePhoto(record: InvoiceRecord) {
  const upload = shallowRef<{ status: 'sending' | 'failed'; photo: File }>()

  async function send(photo: File) {
    upload.value = { status: 'sending', photo }
    const result = await withLoading(uploadAttachment(photo, { isUrgent: true }), '图片上传中...')
    if (result.path === undefined) {
      upload.value = { status: 'failed', photo }
      return showTip(result.message || '发票图片上传失败')
    }
    upload.value = undefined
    const filesize = String(kilobytesOf(photo))
    Object.assign(record, { filepath: result.path, filename: photo.name, filesize })
  }

  /** What was read from the photo before, and must not pass for this one's. */
  let former: InvoiceReading['fields'] = {}

  const scan = useInvoiceScan(
    'billInvoice',
    () => record.invoice_type,
    ({ fields, category, photo }) => {
      for (const key of keysOf(former)) if (record[key] === former[key]) record[key] = ''
      former = fields
      Object.assign(record, fields)
      if (!fields.amount) showTip('未识别到金额，请手动填写')
      const hasType = ![record.category_id, record.category_name].some(isBlankOrZero)
      if (category && !hasType)
        Object.assign(record, { category_id: String(category.id), category_name: category.name })
      return send(photo)
    },
  )

  // A new photo is of another invoice, so the former picture goes even if the new one cannot be read or uploaded.
  function forget() {
    upload.value = undefined
    Object.assign(record, { filepath: '', filename: '', filesize: '' })
  }
  watch(() => scan.overlay.imageUrl, forget, { flush: 'sync' })

  return {
    scan,
    picture: computed(() => scan.overlay.imageUrl || record.filepath),
    uploadStatus: computed(() => upload.value?.status),
    retry: () => upload.value?.status === 'failed' && send(upload.value.photo),
  }
}

export type InvoicePhoto = ReturnType<typeof useInvoicePhoto>
