/** The kinds of column that many tables have. */
import { integer, text } from 'drizzle-orm/sqlite-core'

export const flag = (initial = false) => integer({ mode: 'boolean' }).notNull().default(initial)
export const optionalText = () => text().notNull().default('')
export const cents = () => integer().notNull().default(0)
