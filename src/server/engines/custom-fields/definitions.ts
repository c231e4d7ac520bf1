import type { AttributeChannel } from '@/domain/codes'
import { bookRecords, type Book, type Condition } from '@/server/db/book'
import { customFields, type CustomFieldRecord } from './tables'

export const customFieldRecords = bookRecords(customFields, '自定义属性')

/** The fields on any of these channels, or with undefined all of them, in the order in which forms show them. */
export function fieldsOfChannels(
  book: Book,
  channels: readonly AttributeChannel[] | undefined,
  ...conditions: Condition[]
): CustomFieldRecord[] {
  return customFieldRecords
    .all(book, ...conditions)
    .filter((field) => channels?.some((channel) => field.channels.includes(channel)) ?? true)
    .sort((a, b) => a.sort - b.sort)
}
