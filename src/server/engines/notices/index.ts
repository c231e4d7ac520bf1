/** Notices to the users of a book. Each reader has a copy of their own, which only they see and mark as read. */
import { desc, eq } from 'drizzle-orm'
import type { Paging } from '@/protocol/fields'
import { bookRecords, inBook, type Book } from '@/server/db/book'
import { now } from '@/server/db/clock'
import { containing, countRows, pageOf } from '@/server/db/search'
import type { Membership } from '../access'
import { notices, type Notice } from './tables'

const noticeRecords = bookRecords(notices, '通知')
const isUnread = eq(notices.isRead, false)
const isFor = ({ user }: Membership) => eq(notices.userId, user.id)

export function sendNotice(book: Book, userIds: Iterable<number>, { title, text }: Pick<Notice, 'title' | 'text'>) {
  for (const userId of new Set(userIds)) noticeRecords.insert(book, { userId, title, text, createdAt: now() })
}

/** Newest first. */
export function noticePage(reader: Membership, { keyword, ...paging }: Paging & { keyword?: string }): Notice[] {
  const { limit, offset } = pageOf(paging)
  const where = inBook(reader.book, notices, isFor(reader), containing(keyword, notices.title, notices.text))
  return reader.book.db.select().from(notices).where(where).orderBy(desc(notices.id)).limit(limit).offset(offset).all()
}

export function unreadNoticeCount(reader: Membership): number {
  return countRows(reader.book, notices, isFor(reader), isUnread)
}

/** Opening a notice is what marks it as read. */
export function openNotice(reader: Membership, id: number): Notice {
  return noticeRecords.update(reader.book, noticeRecords.get(reader.book, id, isFor(reader)), { isRead: true })
}

export function markAllNoticesRead(reader: Membership) {
  reader.book.db
    .update(notices)
    .set({ isRead: true })
    .where(inBook(reader.book, notices, isFor(reader), isUnread))
    .run()
}

/** The text quotes what users typed, so nothing in it may count as markup. */
export function noticeHtml({ text }: Notice): string {
  const escaped = text.replace(/[&<>]/g, (character) => `&#${character.charCodeAt(0)};`)
  return escaped
    .split('\n')
    .map((line) => `<p>${line}</p>`)
    .join('')
}
