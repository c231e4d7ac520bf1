/** A screenshot of a payment app's bill. A picture without any of a bill's labels is read as a till receipt. */
import { findDate } from '../dates'
import { findInvoiceTotal } from '../invoice/invoice-total'
import { isDoubtful, normalizeOcrLines, ocrLineTexts, type Line, type OcrResult } from '../lines'
import { parseReceiptBill, type Receipt } from '../receipt/receipt'
import { review, type Review } from '../review'
import { labelledTotal } from '../receipt/total'
import { captured, firstFound, withoutWhitespace } from '../text'
import { lookUp, valuesFromLines, valuesFromText, type LabelledValues } from './labelled-values'
import { SCREEN_FIELDS, type ScreenField, type ScreenLayout } from './layouts'
import { amountInText, bareAmount, headingAmount, labelledAmount } from './screen-amount'
import { findRemark } from './screen-remark'

type PaymentScreen = Record<ScreenField, string> & { _meta: Review }
type PaidReceipt = Receipt & Pick<PaymentScreen, 'pay_type'>

const REQUIRED = ['merchant', 'amount', 'date', 'pay_type'] as const
/** A till receipt has remarks too, so their labels prove nothing. */
const PROOF_OF_A_BILL = SCREEN_FIELDS.filter((field) => field !== 'remark')
const TITLE_SHARE = 0.35

/** Of the notes after the account only a card's digits stay: 招商银行储蓄卡(尾号1234) is 招商银行储蓄卡(1234). */
function cleanPayType(text: string) {
  const account = text
    .replace(/[(（][^)）]*[)）]\s*[>＞]*\s*$/, '')
    .replace(/尾号.*/, '')
    .replace(/[>＞]+\s*$/, '')
    .trim()
  const card = captured(text.slice(account.length), /(\d{4})(?!\d)/)
  return card ? `${account}(${card})` : account
}

function transferPartner(lines: readonly Line[], imageHeight: number, title?: RegExp) {
  const heading = lines.filter((line) => !imageHeight || line.top <= imageHeight * TITLE_SHARE)
  return title ? firstFound(heading, (line) => captured(withoutWhitespace(line.text), title)) : ''
}

function doubtfulFields(lines: readonly Line[], values: LabelledValues, { labels }: ScreenLayout) {
  return SCREEN_FIELDS.filter((field) => {
    const value = firstFound(labels[field], (label) => values.get(label))
    if (field === 'amount' || !value) return false
    return isDoubtful(lines.find(({ text }) => text === value) ?? lines.find(({ text }) => text.includes(value)))
  })
}

function fromBareText(text: string, { labels }: ScreenLayout): PaymentScreen {
  const values = valuesFromText(
    text,
    SCREEN_FIELDS.map((field) => labels[field]),
  )
  const fields = {
    merchant: lookUp(values, labels.merchant),
    amount: amountInText(text, values, labels.amount),
    date: findDate(lookUp(values, labels.date)) || findDate(text),
    pay_type: cleanPayType(lookUp(values, labels.pay_type)),
    trade_no: lookUp(values, labels.trade_no),
    remark: findRemark(values, labels.remark, []),
  }
  return { ...fields, _meta: { ...review(fields, REQUIRED), from_fallback: true } }
}

function asReceipt(result: OcrResult, { tag }: ScreenLayout): Receipt {
  const receipt = parseReceiptBill(result)
  const hint = `数据非 ${tag} 账单格式，已按小票解析兜底`
  return { ...receipt, _meta: { ...receipt._meta, not_bill_format: true, hint } }
}

export function parseBillScreen(result: OcrResult, layout: ScreenLayout): PaymentScreen | PaidReceipt {
  const lines = normalizeOcrLines(result)
  if (lines.length === 0) return fromBareText(ocrLineTexts(result).join('\n'), layout)

  const { labels } = layout
  const values = valuesFromLines(lines)
  const pay_type = cleanPayType(lookUp(values, labels.pay_type))
  // A till receipt may name its way of paying too, but only a receipt adds up a total.
  const isReceipt = labelledTotal(lines) || !PROOF_OF_A_BILL.some((field) => lookUp(values, labels[field]))
  const heading = headingAmount(lines)
  if (isReceipt) {
    const receipt = asReceipt(result, layout)
    return { ...receipt, amount: heading || receipt.amount, pay_type }
  }

  const imageHeight = result.height ?? 0
  const fields = {
    merchant: lookUp(values, labels.merchant) || transferPartner(lines, imageHeight, layout.transferTitle),
    amount:
      findInvoiceTotal(lines) ?? (heading || labelledAmount(values, labels.amount) || bareAmount(lines, imageHeight)),
    date: findDate(lookUp(values, labels.date)) || firstFound(lines, ({ text }) => findDate(text)),
    pay_type,
    trade_no: lookUp(values, labels.trade_no),
    remark: findRemark(values, labels.remark, lines),
  }
  return { ...fields, _meta: review(fields, REQUIRED, doubtfulFields(lines, values, layout)) }
}
