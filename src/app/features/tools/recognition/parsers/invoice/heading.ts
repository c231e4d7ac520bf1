/**
 * The head of an invoice: its kind, number and code. The stamp printed over the heading scatters stray
 * characters through the labels, so the patterns allow gaps. All texts here are without whitespace.
 */
import { captured, firstFound } from '../text'

const KIND_WORD = /增值|电子|专用|普通|数电|纸质|铁路|公路/
const NOT_A_KIND =
  /[号代密]码|开票|日期|价税|合计|购买方|销售方|名称|[税编账]号|备注|收款|复核|[金税]额|[大小]写|章|校验码|统一社会|纳税人|货物|项目|规格|单[位价]|数量|税率|地址|电话|开户行|联/
const STAMP_WORD = /监制章|专用章|盖章|发票联/
const HEADING_LINES = 6
const LONGEST_KIND_PREFIX = 12

const LABELLED_NUMBER = /发.{0,3}票(?:.{0,3}号.{0,3}码|号)[:：]?(\d{8,20})/
const NUMBER_LABEL_ALONE = /^\D*发\D{0,2}票(?:\D{0,2}号\D{0,2}码|号)\D*$/
const INVOICE_NUMBER = /^\D*(\d{8}|\d{20})$/
/** These number something else, at times from a text of their own before the digits. */
const OTHER_LABEL = /电话|账号|校验/
const CODE_LABEL = /发.{0,3}票.{0,3}代.{0,3}码/
const LABELLED_CODE = new RegExp(`${CODE_LABEL.source}[:：]?(\\d{10,12})`)
export const INVOICE_CODE = /^(\d{10}|\d{12})$/

const isKindLine = (text: string) =>
  /^.{4,25}$/.test(text) && text.includes('发票') && KIND_WORD.test(text) && !NOT_A_KIND.test(text)

/** The stamp can also break the kind's name over several lines. */
function kindAcrossLines(texts: readonly string[]) {
  const heading = texts.slice(0, HEADING_LINES).join('')
  return firstFound([...heading.matchAll(/发票/g)], ({ index }) => {
    const prefix = heading.slice(Math.max(0, index - LONGEST_KIND_PREFIX), index)
    const name = `${prefix}发票`.replace(/^[^\u4e00-\u9fa5]+/, '')
    return KIND_WORD.test(name) && !STAMP_WORD.test(name) ? name : ''
  })
}

export const findInvoiceName = (texts: readonly string[]) => texts.find(isKindLine) ?? kindAcrossLines(texts)

/** The digits of the first line whose digits, taken together, have the shape. */
const digitsLike = (shape: RegExp, texts: readonly string[]) =>
  firstFound(texts, (text) => captured(text.replace(/\D/g, ''), shape))

const twoAfter = (texts: readonly string[], line: number) => texts.slice(line + 1, line + 3)

const invoiceNumberIn = (text: string) => captured(text, INVOICE_NUMBER)

export function findInvoiceNumber(texts: readonly string[]): string {
  const belowLabel = (text: string, line: number) =>
    NUMBER_LABEL_ALONE.test(text) ? firstFound(twoAfter(texts, line), invoiceNumberIn) : ''
  // Accounts, terminals and tickets have numbers as long, but their labels are Chinese too.
  const unlabelled = texts.filter(
    (text, line) =>
      (/票|号码/.test(text) || !/[\u4e00-\u9fff]/.test(text)) && !OTHER_LABEL.test(`${texts[line - 1]}${text}`),
  )
  return (
    invoiceNumberIn(captured(texts.join(''), LABELLED_NUMBER)) ||
    firstFound(texts, belowLabel) ||
    firstFound(unlabelled, invoiceNumberIn)
  )
}

export function findInvoiceCode(texts: readonly string[]): string {
  const nearLabel = (text: string, line: number) =>
    CODE_LABEL.test(text) ? digitsLike(/^(\d{10,12})$/, [text]) || digitsLike(INVOICE_CODE, twoAfter(texts, line)) : ''
  // Dates, money and tax numbers can all happen to hold as many digits as a code.
  const otherFigures = texts.filter((text) => !/[年月¥￥]|日期|[\dA-Z]{18}/.test(text))
  return (
    captured(texts.join(''), LABELLED_CODE) || firstFound(texts, nearLabel) || digitsLike(INVOICE_CODE, otherFigures)
  )
}
