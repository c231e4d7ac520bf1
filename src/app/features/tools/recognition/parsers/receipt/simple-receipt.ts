/** A till receipt, read from its texts alone. */
import { largestAmount, normalizeAmountText } from '../amounts'
import { findDate } from '../dates'
import { ocrLineTexts, type OcrResult } from '../lines'
import { captured, firstFound, withoutWhitespace } from '../text'
import { readItems } from './items'
import type { Receipt } from './receipt'

const TOTAL_LABEL = /实付|合计|总计|应付|总额/
const NOT_AN_ITEM = new RegExp(`${TOTAL_LABEL.source}|找零|收银`)
const ITEM = /^(?<name>.{2,30}?)[\s¥￥]*(?<price>\d+(?:\.\d{1,2})?)\s*[xX*×]?\s*(?<qty>\d+)?$/

function findTotal(texts: readonly string[]) {
  const labelled = texts.map(withoutWhitespace).filter((text) => TOTAL_LABEL.test(text))
  return (
    firstFound(labelled, (text) => normalizeAmountText(captured(text, /(\d[\d,]*(?:\.\d{1,2})?)/))) ||
    largestAmount(texts.join('\n').match(/(?<![\d.])\d{1,6}\.\d{2}(?!\d)/g) ?? [])
  )
}

export function parseSimpleReceipt(result: OcrResult): Pick<Receipt, 'merchant' | 'amount' | 'date' | 'items'> {
  const texts = ocrLineTexts(result)
  const itemTexts = texts.filter((text) => !NOT_AN_ITEM.test(text)).map((text) => text.trim().replace(/\s+/g, ' '))
  return {
    merchant: captured(withoutWhitespace(texts[0] ?? ''), /^(.{2,30})$/),
    amount: findTotal(texts),
    date: findDate(texts.join('\n')),
    items: readItems(itemTexts, ITEM),
  }
}
