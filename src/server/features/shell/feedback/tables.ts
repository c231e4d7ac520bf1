import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { flag } from '@/server/db/columns'
import { companies, users } from '@/server/db/tables/access'

const message = () => ({
  content: text().notNull(),
  /** Stored names of uploads. */
  pictures: text({ mode: 'json' }).$type<string[]>().notNull().default([]),
  createdAt: text().notNull(),
})

/** What a user has written to the support staff, while working for one company. */
export const feedback = sqliteTable(
  'feedback',
  {
    id: integer().primaryKey(),
    companyId: integer()
      .notNull()
      .references(() => companies.id, { onDelete: 'cascade' }),
    userId: integer()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    category: text().notNull(),
    contact: text().notNull(),
    isResolved: flag(),
    ...message(),
  },
  (table) => [index('feedback_user').on(table.userId, table.companyId)],
)

/** Whoever runs the installation answers by adding a row; the defaults make it an unread reply of the staff. */
export const feedbackReplies = sqliteTable(
  'feedback_replies',
  {
    id: integer().primaryKey(),
    feedbackId: integer()
      .notNull()
      .references(() => feedback.id, { onDelete: 'cascade' }),
    isFromStaff: flag(true),
    isRead: flag(),
    ...message(),
  },
  (table) => [index('feedback_replies_thread').on(table.feedbackId)],
)

export type Feedback = typeof feedback.$inferSelect
export type FeedbackReply = typeof feedbackReplies.$inferSelect
