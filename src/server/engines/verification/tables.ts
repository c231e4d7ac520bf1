import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { CodePurpose } from '@/domain/verification'

/** One row per message. It stays for a day after its code has gone, because the limits on sending count it. */
export const smsCodes = sqliteTable(
  'sms_codes',
  {
    id: integer().primaryKey(),
    phone: text().notNull(),
    purpose: integer().$type<CodePurpose>().notNull(),
    /** A keyed hash of the code and the id of its send. */
    seal: text().notNull(),
    state: text({ enum: ['sending', 'live', 'spent'] }).notNull(),
    /** The network address that asked for it. */
    address: text().notNull(),
    /** In milliseconds. */
    sentAt: integer().notNull(),
  },
  (table) => [
    index('sms_codes_phone').on(table.phone),
    index('sms_codes_address').on(table.address),
    index('sms_codes_sent').on(table.sentAt),
  ],
)
