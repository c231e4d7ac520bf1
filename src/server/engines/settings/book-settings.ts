import { isDeepStrictEqual } from 'node:util'
import { eq } from 'drizzle-orm'
import { withoutUndefined } from '@/domain/records'
import { DEFAULT_BOOK_SETTING, type BookSetting } from '@/domain/settings'
import type { Book } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { bound } from '@/server/db/statements'
import { books } from '@/server/db/tables/access'
import { defineHook } from '../hooks'

/** Runs in the save's transaction, once the setting `key` has taken a different value. */
export const settingChanged = defineHook<{ key: keyof BookSetting; run(book: Book): void }>()

const savedOfBook = perDatabase((db) =>
  db
    .select({ settings: books.settings })
    .from(books)
    .where(eq(books.id, bound('id')))
    .prepare(),
)

const savedSettings = (book: Book) => savedOfBook(book.db).get({ id: book.id })?.settings

export function bookSettings(book: Book): BookSetting {
  return { ...DEFAULT_BOOK_SETTING, ...savedSettings(book) }
}

/** Settings that are absent or undefined stay as they are. */
export function saveBookSettings(book: Book, changes: Partial<BookSetting>) {
  const before = bookSettings(book)
  const settings = { ...savedSettings(book), ...withoutUndefined(changes) }
  book.db.update(books).set({ settings }).where(eq(books.id, book.id)).run()
  const after = bookSettings(book)
  for (const { key, run } of settingChanged.entries()) {
    if (!isDeepStrictEqual(before[key], after[key])) run(book)
  }
}
