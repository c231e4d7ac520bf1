import { eq } from 'drizzle-orm'
import { expect } from 'vitest'
import { ASSET_STATUS } from '@/domain/assets'
import { netValueOf } from '@/domain/depreciation'
import { totalOf } from '@/domain/money'
import { AssetServiceUrl } from '@/domain/services'
import { findBills } from '@/server/engines/bills'
import type { RandomOperation, RandomOperations } from '@/server/testing/random-operation'
import { assetRecords } from './assets'
import { liveBillsOf } from './disposal-bills'
import { depreciations } from './tables'

const enterAsset: RandomOperation = ({ owner, subject }, dice) =>
  owner.send(AssetServiceUrl, {
    action: 'SaveAsset',
    num: 2,
    asset_name: '设备',
    category_id: subject('机器设备'),
    original_value: dice.amount(),
    is_depreciation: 1,
    residual_value_rate: dice.pick([0, 5]),
    estimate_month: dice.pick([1, 3]),
    depreciation_type_id: subject('采购支出'),
  })

const depreciate: RandomOperation = ({ owner }, dice) => {
  const asset = dice.pick(assetRecords.all(owner.book))
  const month = dice.pick(['2025-01', '2025-02', '2025-03', '2025-04'])
  return asset && owner.send(AssetServiceUrl, { action: 'AssetDepreciationCalc', ids: asset.id, month })
}

const disposeOfAsset: RandomOperation = (books, dice) => {
  const asset = dice.pick(assetRecords.all(books.owner.book))
  return (
    asset &&
    books.owner.send(AssetServiceUrl, {
      action: 'AssetDisposal',
      id: asset.id,
      disposal_amount: dice.amount(),
      pay_amount: dice.oneIn(3) ? 0 : dice.amount(),
      bill_date: '2025-03-10',
      payee_id: books.customer,
      category_id_arr: `[${books.subject('其他收入')}]`,
      paytype_id: dice.pick([books.cash, books.bank]),
      sponsor_id: books.owner.employeeId,
    })
  )
}

const deleteAsset: RandomOperation = ({ owner }, dice) => {
  const asset = dice.pick(assetRecords.all(owner.book))
  return asset && owner.send(AssetServiceUrl, { action: 'DeleteAsset', assetId: asset.id })
}

export default {
  operations: { enterAsset, depreciate, disposeOfAsset, deleteAsset },
  expectWhole({ owner: { book } }) {
    for (const asset of assetRecords.all(book)) {
      const records = book.db.select().from(depreciations).where(eq(depreciations.assetId, asset.id)).all()
      const disposals = findBills(book, liveBillsOf(asset)).filter(({ headId }) => headId === null)
      expect([asset.postedMonths, asset.postedAmount]).toEqual([records.length, totalOf(records)])
      expect(netValueOf(asset)).toBeGreaterThanOrEqual(asset.residual)
      // What was sold stays sold when the book's bills are cleared, so a disposal may be without one.
      expect(disposals.length).toBeLessThanOrEqual(asset.status === ASSET_STATUS.Disposed ? 1 : 0)
    }
  },
} satisfies RandomOperations
