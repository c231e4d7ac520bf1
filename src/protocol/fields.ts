/**
 * The kinds of request field. On the wire every field is text, and the app may hand in text or a number; these
 * turn it into a typed value at the edge. A `label` is the field's name in the refusal that the user reads.
 * Add `.optional()` where an absent field means "leave as it is". Every kind has a greatest length, which is checked
 * before anything reads the text, so no request takes a bare `z.string()`.
 */
import dayjs from 'dayjs'
import { z } from 'zod'
import { MAX_CENTS, parseDecimal, toCents } from '@/domain/money'
import { QUANTITY_LIMIT, toPrice, toQuantity } from '@/domain/quantity'
import { visibleText, withoutInvisible } from '@/domain/visible-text'

export const MAX_PAGE_SIZE = 1000
/** In characters. A scalar is a number, a code or a date. */
const LONGEST = { scalar: 64, list: 100_000, richText: 200_000, json: 1_000_000 }
/** Of any list, joined by commas or within JSON. */
const MAX_ENTRIES = 5000
const MAX_JSON_VALUES = 50_000
const YEARS = { first: 1900, last: 2199 }
const INTEGER = /^-?\d{1,15}$/

type Wire = string | number
/** Reads trimmed text, giving undefined for what it cannot read. */
type Reader<Value> = (text: string) => Value | undefined

function reject(context: z.RefinementCtx, message: string | undefined): never {
  context.addIssue({ code: 'custom', message })
  return z.NEVER
}

function field<Value>(
  label: string,
  read: Reader<Value>,
  { maxLength = LONGEST.scalar, tooLong = `${label}不正确` } = {},
): z.ZodType<Value, Wire> {
  return z.union([z.string(), z.number()], { error: `${label}不能为空` }).transform((wire, context) => {
    const text = String(wire).trim()
    if (text.length > maxLength) return reject(context, tooLong)
    const value = read(text)
    if (value !== undefined) return value
    return reject(context, visibleText(text) === '' ? `${label}不能为空` : `${label}不正确`)
  })
}

const inWords = (label: string, maxLength: number) => ({ maxLength, tooLong: `${label}不能超过${maxLength}个字` })

function commaList(label: string) {
  const tooLong = `${label}不能超过${MAX_ENTRIES}项`
  return field(label, (text) => text.split(','), { maxLength: LONGEST.list, tooLong }).refine(
    (parts) => parts.length <= MAX_ENTRIES,
    tooLong,
  )
}

/** Lets a field be absent or blank, which both give null. */
export function blankable<Value, Input>(schema: z.ZodType<Value, Input>) {
  return z
    .custom<Input | ''>()
    .nullish()
    .transform((wire, context): Value | null => {
      if (wire === undefined || wire === null || (typeof wire === 'string' && wire.trim() === '')) return null
      return parseInto(schema, wire, context)
    })
}

function parseInto<Value>(schema: z.ZodType<Value>, input: unknown, context: z.RefinementCtx): Value {
  const result = schema.safeParse(input)
  return result.success ? result.data : reject(context, result.error.issues[0]?.message)
}

const readInteger: Reader<number> = (text) => (INTEGER.test(text) ? Number(text) : undefined)

export function integer(label = '参数', { min = -Infinity, max = Infinity } = {}) {
  return field(label, (text) => {
    const value = readInteger(text)
    return value !== undefined && value >= min && value <= max ? value : undefined
  })
}

/** The id of a record that must be named. */
export function id(label = '编号') {
  return integer(label, { min: 1 })
}

/** An id, or null when the field is absent, blank, 0 or negative: the app's ways of saying "none". */
export function optionalId(label = '编号') {
  return blankable(integer(label)).transform((value) => (value !== null && value > 0 ? value : null))
}

/** Comma-joined ids; absent or blank gives none. */
export function idList(label = '编号') {
  const ids = commaList(label).transform((parts, context) => {
    const given = parts.map((part) => part.trim()).filter(Boolean)
    return given.every((part) => INTEGER.test(part)) ? given.map(Number) : reject(context, `${label}不正确`)
  })
  return blankable(ids).transform((list) => list ?? [])
}

/** One of a fixed set of codes, compared loosely: "12" is 12. */
export function oneOf<const Code extends Wire>(codes: readonly Code[], label = '参数') {
  return field(label, (text) => codes.find((code) => String(code) === text))
}

/** 1 is yes; 0, blank and absent are no. */
export function flag(label = '参数') {
  return blankable(oneOf([0, 1], label)).transform((value) => value === 1)
}

/** An amount, as whole cents. */
export function money(label = '金额') {
  return field(label, (text) => {
    const cents = parseDecimal(text) ? toCents(text) : Infinity
    return Math.abs(cents) <= MAX_CENTS ? cents : undefined
  })
}

/** Comma-joined amounts, as whole cents; absent or blank gives none. */
export function moneyList(label = '金额') {
  const amounts = commaList(label).transform((parts, context) => parseInto(z.array(money(label)), parts, context))
  return blankable(amounts).transform((cents) => cents ?? [])
}

/** A rate or quantity, as exact decimal text. */
export function decimalText(label = '数值') {
  return field(label, (text) => {
    const value = parseDecimal(text)
    return value?.abs().lte(MAX_CENTS) ? value.toFixed() : undefined
  })
}

/** An amount that is never negative, as whole cents. */
export function unsignedMoney(label = '金额') {
  return money(label).refine((cents) => cents >= 0, { error: `${label}不能小于0` })
}

/** A quantity or a ratio, at eight places: 0 or more. */
export function quantity(label = '数量') {
  return field(label, (text) => {
    const value = parseDecimal(text) && toQuantity(text)
    return value?.gte(0) && value.lt(QUANTITY_LIMIT) ? value : undefined
  })
}

/** The price of one unit, as exact text of up to eight places: 0 or more. */
export function price(label = '单价') {
  return quantity(label).transform(toPrice)
}

/** A rate in percent, as its shortest exact text: 0 or more. */
export function percent(label = '比例') {
  return quantity(label).transform((value) => value.toFixed())
}

function calendar(label: string, format: string) {
  return field(label, (text) =>
    /^\d{4}-/.test(text) && dayjs(text).format(format) === text ? text : undefined,
  ).refine(
    (text) => Number.parseInt(text, 10) >= YEARS.first && Number.parseInt(text, 10) <= YEARS.last,
    `${label}须在${YEARS.first}年至${YEARS.last}年之间`,
  )
}

/** A real calendar day, "2026-03-31". */
export function date(label = '日期') {
  return calendar(label, 'YYYY-MM-DD')
}

export function month(label = '月份') {
  return calendar(label, 'YYYY-MM')
}

/** A name or other text that must not be blank, as `visibleText` gives it. */
export function requiredText(label: string, maxLength = 100) {
  return field(label, (text) => visibleText(text) || undefined, inWords(label, maxLength))
}

/** Like `requiredText`; absent gives empty text. */
export function text(label = '内容', maxLength = 500, read = visibleText) {
  return blankable(field(label, read, inWords(label, maxLength))).transform((value) => value ?? '')
}

/** Text exactly as it was sent, such as a password or a scanned code. */
export function verbatim(label: string, maxLength: number) {
  return z
    .string({ error: `${label}不能为空` })
    .max(maxLength, { error: inWords(label, maxLength).tooLong, abort: true })
}

/** HTML from the editor, in which blanks of any width count; absent gives empty text. */
export function richText(label = '内容') {
  return text(label, LONGEST.richText, withoutInvisible)
}

/** The forms set no limit on a document's remark: this one only keeps a row from growing without bound. */
export function longText(label = '备注') {
  return text(label, 5000)
}

function isModest(data: unknown): boolean {
  // An array's loop also visits what is added on the way, so no depth of nesting can overflow the stack.
  const values = [data]
  for (const value of values) {
    if (typeof value !== 'object' || value === null) continue
    const entries = Object.values(value)
    if (entries.length > MAX_ENTRIES || values.push(...entries) > MAX_JSON_VALUES) return false
  }
  return true
}

/** Nested data, which travels as JSON text. Give a list whose entries each cost work a `.max()` of its own. */
export function json<Value>(schema: z.ZodType<Value>, label = '数据') {
  const tooMuch = `${label}内容过多`
  return z.string({ error: `${label}不能为空` }).transform((wire, context) => {
    if (wire.length > LONGEST.json) return reject(context, tooMuch)
    try {
      const data: unknown = JSON.parse(wire)
      return isModest(data) ? parseInto(schema, data, context) : reject(context, tooMuch)
    } catch {
      return reject(context, `${label}不正确`)
    }
  })
}

/** Spread into a list's request. Null means that the caller did not ask for pages. */
export const paging = {
  pageIndex: blankable(integer('页码', { min: 1, max: 1_000_000 })),
  pageSize: blankable(integer('每页条数', { min: 1, max: MAX_PAGE_SIZE })),
}

export interface Paging {
  pageIndex: number | null
  pageSize: number | null
}

/**
 * What a form gives for these fields: every one of them, since a save takes one that is missing for blank, and so would
 * erase it at the next edit.
 */
export type FormValues<Shape extends z.ZodRawShape> = { [Key in keyof Shape]: z.input<Shape[Key]> }

/** Converts an optional field, leaving one that was not sent undefined. */
export function ifSent<Value, Converted>(
  value: Value | undefined,
  convert: (value: Value) => Converted,
): Converted | undefined {
  return value === undefined ? undefined : convert(value)
}
