/** The kinds of document that can be read, each with its parser. Parsers are pure and give complete records. */
import { parseIdCard } from './id-card/id-card'
import { parseInvoice } from './invoice/invoice'
import type { OcrResult } from './lines'
import { SCREEN_LAYOUTS } from './payment-screen/layouts'
import { parseBillScreen } from './payment-screen/payment-screen'
import { parseReceiptBill } from './receipt/receipt'
import { parseSimpleReceipt } from './receipt/simple-receipt'

const parsers = {
  invoice: parseInvoice,
  wx_bill: (result: OcrResult) => parseBillScreen(result, SCREEN_LAYOUTS.wx),
  ali_bill: (result: OcrResult) => parseBillScreen(result, SCREEN_LAYOUTS.ali),
  receipt: parseSimpleReceipt,
  receipt_bill: parseReceiptBill,
  idcard: parseIdCard,
}

type DocumentKind = keyof typeof parsers
type Records = { [Kind in DocumentKind]: ReturnType<(typeof parsers)[Kind]> }

const ocrParserTable: { [Kind in DocumentKind]: (result: OcrResult) => Records[Kind] } = parsers

const isDocumentKind = (kind: string): kind is DocumentKind => Object.hasOwn(ocrParserTable, kind)

/** Null when the kind is unknown or its parser fails: the photo then counts as not recognised. */
export function parseOcrResult<Kind extends DocumentKind>(kind: Kind, result: OcrResult): Records[Kind] | null
export function parseOcrResult(kind: string, result: OcrResult): Records[DocumentKind] | null
export function parseOcrResult(kind: string, result: OcrResult) {
  if (!isDocumentKind(kind)) {
    console.warn('[OCR解析] 未知的识别类型:', kind, '，已注册类型:', Object.keys(ocrParserTable).join(','))
    return null
  }
  try {
    return ocrParserTable[kind](result)
  } catch (error) {
    console.error('[OCR解析] 解析异常:', error)
    return null
  }
}
