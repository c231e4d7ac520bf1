import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Verdict } from '@/domain/audit'
import { bookId, userId } from '@/server/db/tables/access'
import type { AuditFlow } from './flow'
import type { AuditPlan } from './plan'

export const auditGroups = sqliteTable(
  'audit_groups',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    name: text().notNull(),
    memberIds: text({ mode: 'json' }).$type<number[]>().notNull(),
  },
  (table) => [index('audit_groups_book').on(table.bookId)],
)

export const auditFlows = sqliteTable(
  'audit_flows',
  {
    bookId: bookId(),
    kind: integer().notNull(),
    flow: text({ mode: 'json' }).$type<AuditFlow>().notNull(),
  },
  (table) => [primaryKey({ columns: [table.bookId, table.kind] })],
)

/** One row for each document that ever needed an audit: its current round, and what the inbox shows of it. */
export const auditCases = sqliteTable(
  'audit_cases',
  {
    /** The document's id. */
    id: integer().primaryKey(),
    bookId: bookId(),
    kind: integer().notNull(),
    round: integer().notNull(),
    /** Null when the current round needs nobody. */
    plan: text({ mode: 'json' }).$type<AuditPlan>(),
    date: text().notNull(),
    amount: integer().notNull(),
    subjectName: text().notNull(),
    remark: text().notNull(),
    counterpartyId: integer(),
    projectId: integer(),
    departmentId: integer(),
    handlerId: integer(),
    createdAt: text().notNull(),
  },
  (table) => [index('audit_cases_book').on(table.bookId), index('audit_cases_kind').on(table.bookId, table.kind)],
)

const caseId = () =>
  integer()
    .notNull()
    .references(() => auditCases.id, { onDelete: 'cascade' })
export const auditDecisions = sqliteTable(
  'audit_decisions',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    caseId: caseId(),
    round: integer().notNull(),
    userId: userId(),
    /** As it was then: the record of a decision outlives the employee. */
    userName: text().notNull(),
    /** The absent approvers in whose place the user decided. */
    representedIds: text({ mode: 'json' }).$type<number[]>().notNull().default([]),
    verdict: integer().$type<Verdict>().notNull(),
    remark: text().notNull(),
    createdAt: text().notNull(),
  },
  (table) => [
    index('audit_decisions_case').on(table.caseId, table.bookId),
    index('audit_decisions_user').on(table.bookId, table.userId),
  ],
)

/** Who has yet to audit which case. Derived from plan and decisions after every change, for the inbox to page over. */
export const auditTasks = sqliteTable(
  'audit_tasks',
  {
    bookId: bookId(),
    caseId: caseId(),
    userId: userId(),
    /** False while an earlier step holds this person up. */
    isOpen: integer({ mode: 'boolean' }).notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.caseId, table.userId] }),
    index('audit_tasks_user').on(table.bookId, table.userId, table.isOpen, table.caseId),
  ],
)

export type AuditGroupRecord = typeof auditGroups.$inferSelect
export type AuditCase = typeof auditCases.$inferSelect
export type AuditDecision = typeof auditDecisions.$inferSelect
