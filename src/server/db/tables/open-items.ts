/** Which bill writes off how much of which open item. Only the open-items engine writes these. */
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { ChangeType, ItemKind } from '@/domain/bills'
import type { FlowType } from '@/domain/codes'
import { bookId } from './access'
import { billId } from './bills'
import { counterparties } from './master-data'

/** An allocation has the effect of its write-off: it stays stored while that bill is deleted or rejected. */
export const allocations = sqliteTable(
  'allocations',
  {
    bookId: bookId(),
    billId: billId(),
    itemId: billId(),
    /** Has the sign of the item. */
    amount: integer().notNull(),
  },
  (table) => [primaryKey({ columns: [table.billId, table.itemId] }), index('allocations_item').on(table.itemId)],
)

/** One change of a counterparty's receivables or payables. It outlives the bill that caused it. */
export const itemChanges = sqliteTable(
  'item_changes',
  {
    id: integer().primaryKey(),
    bookId: bookId(),
    itemKind: integer().$type<ItemKind>().notNull(),
    counterpartyId: integer().references(() => counterparties.id, { onDelete: 'set null' }),
    billId: integer().notNull(),
    flowType: integer().$type<FlowType>().notNull(),
    changeType: integer().$type<ChangeType>().notNull(),
    amount: integer().notNull(),
    /** What is open of this kind after the change, with the counterparty and in the whole book. */
    balance: integer().notNull(),
    totalBalance: integer().notNull(),
    createdAt: text().notNull(),
  },
  (table) => [
    index('item_changes_kind').on(table.bookId, table.itemKind),
    index('item_changes_counterparty').on(table.counterpartyId, table.itemKind),
  ],
)
