/** What a user may do to an asset. The same answer fills its `action_list` and guards the actions. */
import { eq, min } from 'drizzle-orm'
import { ASSET_STATUS } from '@/domain/assets'
import type { AssetOperation } from '@/protocol/assets/assets'
import { inBook, type Book } from '@/server/db/book'
import { can, NO_RIGHT, type Caller } from '@/server/engines/access'
import { requireOperation, unless, type Operations } from '@/server/engines/audit'
import { hasBills } from '@/server/engines/bills'
import { isSealed } from '@/server/engines/seals'
import { assetRecords } from './assets'
import { liveBillsOf } from './disposal-bills'
import { depreciations, type Asset } from './tables'

function hasSealedRecords(book: Book, { id }: Asset): boolean {
  const earliest = book.db
    .select({ date: min(depreciations.date) })
    .from(depreciations)
    .where(inBook(book, depreciations, eq(depreciations.assetId, id)))
    .get()?.date
  return !!earliest && isSealed(book, { date: earliest })
}

export function assetOperations(caller: Caller, asset: Asset): Operations<AssetOperation> {
  const { book, employee } = caller
  const mayEdit = can(caller, 'asset_list', 'edit')
  const edit = unless(mayEdit, NO_RIGHT) ?? unless(asset.status !== ASSET_STATUS.Disposed, '该资产已处置')
  return {
    edit,
    disposal: edit,
    receive: edit ?? unless(asset.status === ASSET_STATUS.Idle, '该资产正在使用中，请先退还'),
    return:
      unless(mayEdit || asset.holderId === employee.id, NO_RIGHT) ??
      unless(asset.status === ASSET_STATUS.InUse, '该资产未被领用，无需退还'),
    delete:
      unless(can(caller, 'asset_list', 'delete'), NO_RIGHT) ??
      unless(!hasBills(book, liveBillsOf(asset)), '该资产已有处置账单，请先删除账单') ??
      unless(!hasSealedRecords(book, asset), '该资产有已封账的折旧记录，不能删除'),
  }
}

/** The asset, once it is certain that the caller may do this to it. */
export function assetFor(caller: Caller, id: number, operation: AssetOperation): Asset {
  const asset = assetRecords.get(caller.book, id)
  requireOperation(assetOperations(caller, asset), operation)
  return asset
}
