/**
 * The kinds of request field. On the wire every field is text, and the app may hand in text or a number; these
 * turn it into a typed value at the edge. A `label` is the field's name in the refusal that the user reads.
 * Add `.optional()` where an absent field means "leave as it is".
 */
import dayjs from 'dayjs'
import { z } from 'zod'
import { MAX_CENTS, parseDecimal, toCents } from '@/domain/money'
import { QUANTITY_LIMIT, toPrice, toQuantity } from '@/domain/quantity'

const MAX_PAGE_SIZE = 1000
const INTEGER = /^-?\d{1,15}$/

type Wire = string | number
/** Reads trimmed text, giving undefined for what it cannot read. */
type Reader<Value> = (text: string) => Value | undefined

function field<Value>(label: string, read: Reader<Value>): z.ZodType<Value, Wire> {
  return z.union([z.string(), z.number()], { error: `${label}不能为空` }).transform((wire, context) => {
    const text = String(wire).trim()
    const value = read(text)
    if (value !== undefined) return value
    context.addIssue({ code: 'custom', message: text === '' ? `${label}不能为空` : `${label}不正确` })
    return z.NEVER
  })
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
  if (result.success) return result.data
  context.addIssue({ code: 'custom', message: result.error.issues[0]?.message })
  return z.NEVER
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
  const read: Reader<number[]> = (text) => {
    const parts = text
      .split(',')
      .map((part) => part.trim())
      .filter(Boolean)
    return parts.every((part) => INTEGER.test(part)) ? parts.map(Number) : undefined
  }
  return blankable(field(label, read)).transform((ids) => ids ?? [])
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
  const amounts = field(label, (text) => text.split(',')).transform((parts, context) =>
    parseInto(z.array(money(label)), parts, context),
  )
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
  return field(label, (text) => (/^\d{4}-/.test(text) && dayjs(text).format(format) === text ? text : undefined))
}

/** A real calendar day, "2026-03-31". */
export function date(label = '日期') {
  return calendar(label, 'YYYY-MM-DD')
}

export function month(label = '月份') {
  return calendar(label, 'YYYY-MM')
}

/** Trimmed text that must not be blank. */
export function requiredText(label: string, maxLength = 100) {
  return field(label, (text) => text || undefined).refine((text) => text.length <= maxLength, {
    error: `${label}不能超过${maxLength}个字`,
  })
}

/** Trimmed text; absent gives empty text. */
export function text(label = '内容', maxLength = 500) {
  return blankable(requiredText(label, maxLength)).transform((value) => value ?? '')
}

/** The forms set no limit on a document's remark: this one only keeps a row from growing without bound. */
export function longText(label = '备注') {
  return text(label, 5000)
}

/** Nested data, which travels as JSON text. */
export function json<Value>(schema: z.ZodType<Value>, label = '数据') {
  return z.string({ error: `${label}不能为空` }).transform((wire, context) => {
    try {
      return parseInto(schema, JSON.parse(wire), context)
    } catch {
      context.addIssue({ code: 'custom', message: `${label}不正确` })
      return z.NEVER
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

/** Converts an optional field, leaving one that was not sent undefined. */
export function ifSent<Value, Converted>(
  value: Value | undefined,
  convert: (value: Value) => Converted,
): Converted | undefined {
  return value === undefined ? undefined : convert(value)
}
