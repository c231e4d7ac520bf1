/** An asset's own log, which tells its life from entry to disposal. */
import { desc, eq, inArray } from 'drizzle-orm'
import type { AssetLogType } from '@/domain/assets'
import { MAX_LOG_PAGE, type assetActions } from '@/protocol/assets/assets'
import type { ParsedRequestOf } from '@/protocol/declare'
import { bookRecords, inBook, type Book } from '@/server/db/book'
import { now } from '@/server/db/clock'
import { countRows, idsOf, matching, onDays, pageOf } from '@/server/db/search'
import { categories } from '@/server/db/tables/master-data'
import type { Caller } from '@/server/engines/access'
import { attachmentsOf } from '@/server/engines/attachments'
import { ASSET_NAMES, assetsFound } from './assets'
import { assetLog, assets, type Asset } from './tables'

const entries = bookRecords(assetLog, '资产日志')

/** Clauses that are empty or false are left out. */
export function logAsset(book: Book, { id }: Asset, type: AssetLogType, ...clauses: (string | false)[]) {
  return entries.insert(book, { assetId: id, type, detail: clauses.filter(Boolean).join('，'), createdAt: now() })
}

export function assetLogPage(caller: Caller, search: ParsedRequestOf<typeof assetActions.GetAssetLog>) {
  const { book } = caller
  const found = assetsFound(search)
  const conditions = [
    matching(assetLog.assetId, search.asset_id),
    found && inArray(assetLog.assetId, idsOf(book, assets, found)),
    search.log_type ? inArray(assetLog.type, search.log_type) : undefined,
    onDays(assetLog.createdAt, search.start_time, search.end_time),
  ]
  const { id, type, detail, createdAt } = assetLog
  const { limit, offset } = pageOf(search, MAX_LOG_PAGE)
  const rows = book.db
    .select({ id, log_type: type, content: detail, add_time: createdAt, ...ASSET_NAMES })
    .from(assetLog)
    .innerJoin(assets, eq(assets.id, assetLog.assetId))
    .innerJoin(categories, eq(categories.id, assets.categoryId))
    .where(inBook(book, assetLog, ...conditions))
    .orderBy(desc(id))
    .limit(limit)
    .offset(offset)
    .all()
  return {
    LogList: rows.map((row) => ({ ...row, attach_list: attachmentsOf(caller, row.id) })),
    RecordCount: countRows(book, assetLog, ...conditions),
  }
}
