import { and, eq, inArray, notInArray, type SQLWrapper } from 'drizzle-orm'
import type { AttributeChannel } from '@/domain/codes'
import { customFieldName } from '@/domain/custom-fields'
import { parseDecimal } from '@/domain/money'
import type { CustomFieldParams, CustomFieldValue } from '@/protocol/company/custom-fields'
import { text } from '@/protocol/fields'
import { inBook, type Book, type Condition } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { refuseIfOverdue } from '@/server/db/deadline'
import { refuse } from '@/server/db/refusal'
import { bound } from '@/server/db/statements'
import { fieldsOfChannels } from './definitions'
import { customFields, customFieldValues as values, type CustomFieldRecord } from './tables'

const MAX_LENGTH = 2000

const valuesOfRecord = perDatabase((db) =>
  db
    .select()
    .from(values)
    .where(and(eq(values.bookId, bound('bookId')), eq(values.recordId, bound('recordId'))))
    .prepare(),
)

/** A record's values by field id. */
export function storedValues(book: Book, recordId: number): Map<number, string> {
  const rows = valuesOfRecord(book.db).all({ bookId: book.id, recordId })
  return new Map(rows.map((row) => [row.fieldId, row.value]))
}

export interface SaveRules {
  /** For a form that does not enforce the star of a required field. */
  acceptsBlanks?: boolean
  /** For a form that clears a value by not posting it. */
  clearsUnposted?: boolean
  /** For a form that has the fields of a second channel too. */
  furtherChannel?: AttributeChannel
}

function readValue({ title, isRequired }: CustomFieldRecord, posted: unknown, { acceptsBlanks }: SaveRules): string {
  const result = text(title, MAX_LENGTH).safeParse(posted)
  if (!result.success) refuse(result.error.issues[0]?.message ?? `${title}不正确`)
  return result.data === '' && isRequired && !acceptsBlanks ? refuse(`${title}不能为空`) : result.data
}

/** The numeric and unique switches belong to text fields; the editor sends their last values for a choice too. */
function checkValue(book: Book, field: CustomFieldRecord, value: string, rivals: Condition[]) {
  if (field.controlType === 'select') {
    if (!field.options.includes(value)) refuse(`${field.title}没有“${value}”这个选项`)
    return
  }
  if (field.isNumeric && !parseDecimal(value)) refuse(`${field.title}只能填写数字`)
  const same = inBook(book, values, eq(values.fieldId, field.id), eq(values.value, value), ...rivals)
  if (field.isUnique && book.db.select().from(values).where(same).get())
    refuse(`${field.title}“${value}”已存在，不能重复`)
}

/**
 * Stores the values that the request carries and leaves the others. Several ids are the records of one save, such
 * as the periods of a split bill: they get the same values and do not count as repeating each other.
 */
export function saveCustomFields(
  book: Book,
  channel: AttributeChannel,
  records: number | readonly number[],
  request: CustomFieldParams<unknown>,
  rules: SaveRules = {},
) {
  const ids = [records].flat()
  const postedFor = ({ id }: CustomFieldRecord) =>
    request[customFieldName(id)] ?? (rules.clearsUnposted ? '' : undefined)
  const carried = fieldsOfChannels(book, [channel, rules.furtherChannel ?? channel]).filter(
    (field) => postedFor(field) !== undefined,
  )
  if (ids[0] === undefined || carried.length === 0) return

  const before = storedValues(book, ids[0])
  for (const field of carried) {
    if (ids.length > 1) refuseIfOverdue('请减少期数或自定义字段')
    const value = readValue(field, postedFor(field), rules)
    // A value that stays is not judged by rules made since, so that an old record can still be edited.
    if (value !== '' && value !== before.get(field.id)) {
      checkValue(book, field, value, [eq(values.channel, channel), notInArray(values.recordId, ids)])
    }
    book.db
      .delete(values)
      .where(inBook(book, values, eq(values.fieldId, field.id), inArray(values.recordId, ids)))
      .run()
    const rows = ids.map((recordId) => ({ bookId: book.id, recordId, channel, fieldId: field.id, value }))
    if (value !== '') book.db.insert(values).values(rows).run()
  }
}

/** A detail's `attribute_list`. Given the record's channel, it also lists that channel's fields left blank. */
export function customFieldsOf(book: Book, recordId: number, channel?: AttributeChannel): CustomFieldValue[] {
  const stored = storedValues(book, recordId)
  if (stored.size === 0 && channel === undefined) return []
  return fieldsOfChannels(book, undefined)
    .filter((field) => stored.has(field.id) || (channel !== undefined && field.channels.includes(channel)))
    .map(({ id, title }) => ({
      field_id: id,
      field_name: customFieldName(id),
      field_title: title,
      field_value: stored.get(id) ?? '',
    }))
}

/** The `attribute` text of a page of rows, by record id, in one query. A record with nothing to show is left out. */
export function customFieldSummaries(book: Book, recordIds: readonly number[]): Map<number, string> {
  const summaries = new Map<number, string>()
  const shown = book.db
    .select({ recordId: values.recordId, title: customFields.title, value: values.value })
    .from(values)
    .innerJoin(customFields, eq(customFields.id, values.fieldId))
    .where(inBook(book, values, inArray(values.recordId, recordIds), eq(customFields.isShownInLists, true)))
    .orderBy(customFields.sort, customFields.id)
    .all()
  for (const { recordId, title, value } of shown) {
    const earlier = summaries.has(recordId) ? `${summaries.get(recordId)}，` : ''
    summaries.set(recordId, `${earlier}${title}:${value}`)
  }
  return summaries
}

export function removeCustomFields(book: Book, recordIds: readonly number[] | SQLWrapper) {
  book.db
    .delete(values)
    .where(inBook(book, values, inArray(values.recordId, recordIds)))
    .run()
}
