import { eq, sql } from 'drizzle-orm'
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { inBook, type Book } from '@/server/db/book'
import { canList, type Caller } from '@/server/engines/access'
import { attachmentGuards } from '@/server/engines/attachments'
import { billChanged, billDetails } from '@/server/engines/bills'
import { bookClearing } from '@/server/engines/book-data'
import { addDocumentKinds, refuseClearingSealed, removeDocuments } from '@/server/engines/documents'
import { subjectRefiled, type Filing } from '@/server/engines/merging'
import { profitSources } from '@/server/features/reports/profit'
import { ASSET } from './assets'
import { disposedAssetOf, followDisposalBill, releaseDisposalBills } from './disposal-bills'
import { depreciationCost } from './profit'
import { assetLog, assets, depreciations } from './tables'

/** Depreciation knows only first-level subjects: one that becomes a second level hands over to its parent. */
function refileDepreciation(book: Book, from: Filing, { subjectId }: Filing): void {
  if (from.subSubjectId !== null) return
  for (const table of [assets, depreciations]) {
    book.db
      .update(table)
      .set({ subjectId })
      .where(inBook(book, table, eq(table.subjectId, from.subjectId)))
      .run()
  }
}

function clearAssets({ book }: Caller): void {
  refuseClearingSealed(book, { table: depreciations, name: '折旧记录' })
  releaseDisposalBills(book)
  removeDocuments(book, ASSET)
}

export default [
  addDocumentKinds(ASSET),
  attachmentGuards.add({
    kind: ATTACHMENT_KIND.AssetLog,
    table: assetLog,
    visible: (caller) => (canList(caller, 'asset_list') ? undefined : sql`0`),
  }),
  billChanged.add(followDisposalBill),
  billDetails.add(disposedAssetOf),
  profitSources.add(depreciationCost),
  subjectRefiled.add(refileDepreciation),
  bookClearing.add({ stage: 'papers', titles: () => ['资产'], tables: [assets], clear: clearAssets }),
]
