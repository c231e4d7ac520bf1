/** What a single line of an invoice says about a party. All texts here are without whitespace. */
import { captured } from '../text'

export interface Party {
  title: string
  tax: string
}

/** A text, and the number of the line that it was found on. */
export interface Found {
  text: string
  line: number
}

export const NO_PARTY: Party = { title: '', tax: '' }

const LEAST_TITLE_LENGTH = 4
const TAX_LABEL = /统一社[会會]信用代码|纳税人识别码|納稅人識別碼|税号|稅號|识别号|識別號/
const FROM_TAX_LABEL = /(?:统一社会信用代码|统一社會信用代碼|纳税人识别号|納稅人識別號|税号|稅號).*/
const TAX_NUMBER = /([\dA-Z]{18}|\d{15})/
const WHOLE_TAX_NUMBER = new RegExp(`^${TAX_NUMBER.source}$`)
const COMPANY_WORD = /公司|集团|厂|酒店|医院|学校|事务所|中心|分行|支行|分社/
const COMPANY_ENDING = /(?:公司|集团|厂|酒店|医院|学校|事务所|中心)$/
const FORM_WORD =
  /(?:普通|专用|电子|增值税|数电)发票|机动车销售|价税合计|[大小]写|开票(?:日期|人)|发票[代号]码|纳税人|统一社会|[金税]额|备注|收款|复核|密码|校验码|地址|电话|开户行|账号|规格|单[位价]|数量|税率|货物|项目/

export const isTaxLabel = (text: string) => TAX_LABEL.test(text)
export const isTaxNumber = (text: string) => WHOLE_TAX_NUMBER.test(text)

/** 名 and 称 are printed far apart, and often only one of them is read. */
export function isNameLabel(text: string): boolean {
  if (text.includes('名称')) return !/\*|货物|项目名称|商品名称/.test(text)
  return /^[^\u4e00-\u9fff]*称[:：]/.test(text) || /^[称名]$/.test(text.replace(/[^\u4e00-\u9fff]/g, ''))
}

const cleanName = (text: string) =>
  text
    .replace(FROM_TAX_LABEL, '')
    .replace(/^[^\u4e00-\u9fffA-Za-z\d]+/, '')
    .replace(/^(?:名称|名稱|称|名)[:：、.]+/, '')

const nameAfterLabel = (text: string) => cleanName(/名称(.*)/.exec(text)?.[1] ?? captured(text, /称[:：]+(.*)/))

function isCompanyLike(text: string) {
  if (text.length < LEAST_TITLE_LENGTH || !/[\u4e00-\u9fa5]/.test(text)) return false
  if (/名称|\*|信用代码|[\dA-Z]{15}/.test(text) || isTaxLabel(text) || FORM_WORD.test(text)) return false
  return COMPANY_WORD.test(text) || text.length >= 8
}

/** The name on a label's line, else the first company among the lines that follow it; or empty text. */
export function titleAt(texts: readonly string[], line: number, linesAhead: number): string {
  const following = texts.slice(line + 1, line + 1 + linesAhead)
  const names = [nameAfterLabel(texts[line] ?? ''), cleanName(following.find(isCompanyLike) ?? '')]
  return names.find((name) => name.length >= LEAST_TITLE_LENGTH) ?? ''
}

/** The text behind each name label, however short, as a person's name is; empty where nothing was read. */
export function listLabelledNames(texts: readonly string[]): Found[] {
  return texts.flatMap((text, line) =>
    isNameLabel(text) ? { text: titleAt(texts, line, 1) || nameAfterLabel(text), line } : [],
  )
}

/** The labelled titles; while they are fewer than two, lines that end like a company's name make up the number. */
export function listTitles(texts: readonly string[], linesAhead: number): Found[] {
  const titles: Found[] = []
  const isNew = (title: string) => !titles.some(({ text }) => text === title)
  for (const [line, text] of texts.entries()) {
    const title = isNameLabel(text) ? titleAt(texts, line, linesAhead) : ''
    if (title && isNew(title)) titles.push({ text: title, line })
  }
  for (const [line, text] of texts.entries()) {
    if (titles.length >= 2) break
    // A line that gave its title above must not come back, label and all, as the other party.
    const unlisted = isNew(text) && isNew(nameAfterLabel(text))
    if (unlisted && text.length >= 6 && COMPANY_ENDING.test(text)) titles.push({ text, line })
  }
  return titles
}

export const taxNumberIn = (text: string) => captured(text, TAX_NUMBER)

/** The tax numbers that follow a label on its line or fill a line of their own. */
export function listTaxNumbers(texts: readonly string[]): Found[] {
  return texts.flatMap((text, line) => {
    const tax = isTaxLabel(text) || isTaxNumber(text) ? taxNumberIn(text) : ''
    return tax ? [{ text: tax, line }] : []
  })
}

/** Mends the commonest misreadings in company names. */
export const fixTitle = (title: string) =>
  title
    .replace(/[利料]技/g, '科技')
    .replaceAll('工鸳', '工贸')
    .replace(/有[眼隈]公司/g, '有限公司')
