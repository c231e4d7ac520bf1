/** The documents that forms read from a photo: how each is parsed, and what the user is told and for how long. */
import type { RecognitionResult } from '@/app/platform/device/recognition'
import type { PictureSource } from '@/app/platform/device/files'
import { isBlankOrZero } from '@/domain/values'
import { parseOcrResult } from './parsers/dispatcher'
import type { IdCard } from './parsers/id-card/id-card'
import type { Invoice } from './parsers/invoice/invoice'
import type { ScreenField } from './parsers/payment-screen/layouts'
import { highest } from './parsers/ranking'
import { EVEN_PACE, SLOWING_PACE, type Pace } from './progress'
import { sureAmount } from './sure-amount'

export interface Scan<Document> {
  /** Null when the picture holds nothing of this document. */
  read: (result: RecognitionResult) => Document | null
  source?: PictureSource
  /** The overlay scans at least this long, however quick the answer. */
  leastMs: number
  pace: Pace
  /** A failure is told in the overlay for this long; without it the overlay closes and a tip tells. */
  failureMs?: number
  messages: { success: string; nothingFound: string; failed: string; downloadFailed?: string }
}

type Payment = Record<ScreenField, string>
type ScannedInvoice = Invoice & { fullText: string }

/** Nothing in a screenshot says which app it is from, so the fuller of the two readings is kept. */
function readPayment(result: RecognitionResult): Payment | null {
  const readings = [parseOcrResult('wx_bill', result), parseOcrResult('ali_bill', result)]
    .filter((record) => record !== null)
    .map((record) => {
      const { merchant, amount, remark, pay_type, trade_no, _meta } = { trade_no: '', ...record }
      const date = _meta.date_valid ? record.date : ''
      return { merchant, amount: sureAmount(amount, result), date, remark, pay_type, trade_no }
    })
  const payment = highest(readings, (reading) => Object.values(reading).filter((value) => !isBlankOrZero(value)).length)
  // Any line of text can pass for a shop's name.
  return payment && ![payment.amount, payment.date].every(isBlankOrZero) ? payment : null
}

function readInvoice(result: RecognitionResult): ScannedInvoice | null {
  const invoice = parseOcrResult('invoice', result)
  return invoice && { ...invoice, amount: sureAmount(invoice.amount, result), fullText: result.fullText }
}

function readInvoiceWithContent(result: RecognitionResult): ScannedInvoice | null {
  const invoice = readInvoice(result)
  if (!invoice) return null
  const { invoice_no, date, invoice_name, buyer, seller } = invoice
  return invoice_no || date || invoice_name || buyer.title || seller.title ? invoice : null
}

function readIdCard(result: RecognitionResult): IdCard | null {
  const card = parseOcrResult('idcard', result)
  return card?.name || card?.id_no ? card : null
}

const USUAL_TIMING = { leastMs: 2500, pace: EVEN_PACE }
const BILL_MESSAGES = { success: '账单识别成功', nothingFound: '未识别到账单信息，请手动填写' }
const INVOICE_MESSAGES = {
  success: '发票识别成功',
  nothingFound: '未识别到有效发票内容，请手动填写',
  failed: '发票识别失败，请手动填写',
  downloadFailed: '图片下载失败，请检查网络后重试',
}

export const SCANS = {
  incomeBill: {
    read: readPayment,
    source: 'album',
    leastMs: 2000,
    pace: SLOWING_PACE,
    failureMs: 1200,
    messages: { ...BILL_MESSAGES, failed: '识别失败，请手动填写' },
  },
  expenditureBill: {
    ...USUAL_TIMING,
    read: readPayment,
    source: 'album',
    messages: { ...BILL_MESSAGES, failed: '账单识别失败，请手动填写' },
  },
  /** The invoice that goes with a bill keeps its photo, however little could be read from it. */
  billInvoice: { ...USUAL_TIMING, read: readInvoice, messages: INVOICE_MESSAGES },
  invoice: { ...USUAL_TIMING, read: readInvoiceWithContent, messages: INVOICE_MESSAGES },
  idCard: {
    ...USUAL_TIMING,
    read: readIdCard,
    messages: {
      success: '身份证识别成功',
      nothingFound: '未识别到身份证信息，请手动填写',
      failed: '身份证识别失败，请手动填写',
    },
  },
} satisfies Record<string, Scan<unknown>>
