/** The bills of a disposal are ordinary bills that name their asset. The disposal stands and falls with them. */
import { and, eq, exists, inArray, isNull, not } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { ASSET_LOG_TYPE, ASSET_STATUS } from '@/domain/assets'
import { M_FLOW_TYPE, M_INCOME_RELATION_TYPE, type FlowType } from '@/domain/codes'
import type { AssetInfo } from '@/protocol/assets/assets'
import type { BillExtras } from '@/protocol/finance/bill-detail'
import { inBook, type Book } from '@/server/db/book'
import { now } from '@/server/db/clock'
import { refuse } from '@/server/db/refusal'
import { bills, type Bill, type BillChange } from '@/server/db/tables/bills'
import { can, type Caller } from '@/server/engines/access'
import { billRows, billScope, findBills } from '@/server/engines/bills'
import { ASSET, assetRecords, assetRow } from './assets'
import { logAsset } from './log'
import type { Asset } from './tables'

const { Income, Receivable } = M_FLOW_TYPE
const { Asset_Disposal } = M_INCOME_RELATION_TYPE
const KINDS: FlowType[] = [Income, Receivable]

const isOfDisposal = ({ flowType, relationType, relationId }: Bill) =>
  KINDS.includes(flowType) && relationType === Asset_Disposal && relationId !== null
const assetOf = (book: Book, { relationId }: Bill) => (relationId ? assetRecords.find(book, relationId) : undefined)

export const liveBillsOf = ({ id }: Asset) =>
  and(eq(bills.relationId, id), inArray(bills.flowType, KINDS), isNull(bills.deletedAt))

export function markDisposed(book: Book, asset: Asset): void {
  assetRecords.update(book, asset, { status: ASSET_STATUS.Disposed, holderId: null, disposedAt: now() })
}

/** Only deleting and restoring count: a bill that waits for its audit, or is rejected, leaves the asset disposed of. */
export function followDisposalBill(book: Book, { before, after: bill }: BillChange): void {
  const isDeleted = bill.deletedAt !== null
  if (!before || bill.headId !== null || !isOfDisposal(bill) || isDeleted === (before.deletedAt !== null)) return
  const asset = assetOf(book, bill)
  const title = `处置账单${bill.voucherNo}`
  if (!isDeleted) {
    if (!asset) refuse('该账单处置的资产已删除，不能恢复')
    if (asset.status !== ASSET_STATUS.Idle) refuse('该账单处置的资产已被领用或再次处置，不能恢复')
    markDisposed(book, asset)
    logAsset(book, asset, ASSET_LOG_TYPE.Disposed, `${title}已恢复`, '资产重新处置')
  } else if (asset) {
    assetRecords.update(book, asset, { status: ASSET_STATUS.Idle, disposedAt: null })
    logAsset(book, asset, ASSET_LOG_TYPE.Disposed, `${title}已删除`, '处置已撤销')
  }
}

/**
 * For assets that are cleared: the money that they brought in stays, as ordinary bills. An income and what is still
 * owed beside it go on as a pair, which the type holds together.
 */
export function releaseDisposalBills(book: Book): void {
  const ofDisposals = inBook(book, bills, inArray(bills.flowType, KINDS), eq(bills.relationType, Asset_Disposal))
  const member = alias(bills, 'member')
  const hasMember = exists(book.db.select({ id: member.id }).from(member).where(eq(member.headId, bills.id)))
  const stoodAlone = and(ofDisposals, isNull(bills.headId), not(hasMember))
  book.db.update(bills).set({ relationId: null }).where(ofDisposals).run()
  book.db.update(bills).set({ relationType: null }).where(stoodAlone).run()
}

export function disposalBillsOf(caller: Caller, asset: Asset): Pick<AssetInfo, `relation_${'income' | 'receivable'}`> {
  const rows = billRows(caller.book, findBills(caller.book, liveBillsOf(asset), billScope(caller, KINDS)))
  const ofKind = (kind: FlowType) => rows.find(({ flow_type }) => flow_type === kind)
  return { relation_income: ofKind(Income), relation_receivable: ofKind(Receivable) }
}

export function disposedAssetOf(caller: Caller, bill: Bill): BillExtras | undefined {
  const { book } = caller
  const asset = isOfDisposal(bill) && can(caller, ASSET.module, 'view') && assetOf(book, bill)
  if (!asset) return undefined
  const { id, asset_no, asset_name, category_name, net_assets, remark } = assetRow(book, asset.id)
  const add_time = bill.deletedAt === null && asset.disposedAt ? asset.disposedAt : bill.createdAt
  return { relation_asset: { id, asset_no, asset_name, category_name, net_assets, remark, add_time } }
}
