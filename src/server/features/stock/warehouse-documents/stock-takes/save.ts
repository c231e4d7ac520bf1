/** Saving a count moves nothing. What the book holds is read from the ledger, never taken from the form. */
import { eq } from 'drizzle-orm'
import { NO_QUANTITY, sumQuantities } from '@/domain/quantity'
import { firstRepeat } from '@/domain/unit-codes'
import { m_isEmptyStr } from '@/domain/values'
import type { StockTakeForm } from '@/protocol/stock/stock-takes'
import { nextId } from '@/server/db/ids'
import { refuse } from '@/server/db/refusal'
import { serials } from '@/server/db/tables/stock'
import type { Caller } from '@/server/engines/access'
import { checkQuantity, inLineUnit, nameOfVariant } from '@/server/engines/catalogue'
import type { GoodsBook, ResolvedGoods } from '@/server/engines/catalogue'
import { finishSave } from '@/server/engines/documents'
import { serialRecords, stockOf } from '@/server/engines/stock'
import { beginHead } from '../heads'
import { replaceLines, resolveLines } from '../lines'
import { stockTakeLines, type StockTake, type StockTakeLine } from '../tables'
import { countsOf, differenceOf, STOCK_TAKE, stockTakeFor, stockTakeRecords } from './kind'

type Count = Omit<StockTakeLine, 'documentId'>

function readBook(goods: GoodsBook, warehouseId: number, { product, variant }: ResolvedGoods) {
  const unused = [eq(serials.variantId, variant.id), eq(serials.warehouseId, warehouseId), eq(serials.isUsed, false)]
  const held = product.hasSerials ? serialRecords.all(goods, ...unused) : []
  return {
    booked: stockOf(goods, variant.id, warehouseId),
    bookedSerials: held.map(({ id, code }) => ({ id, code })),
    bookedAsOf: nextId(goods.db),
  }
}

export function refuseRepeatedSerial(lines: readonly Pick<Count, 'foundSerials'>[]): void {
  const repeat = firstRepeat(lines.flatMap(({ foundSerials }) => foundSerials))
  if (repeat) refuse(`序列号“${repeat}”重复`)
}

/** In two units, the same goods would book one difference twice. */
function refuseRepeatedGoods(goods: GoodsBook, lines: readonly Count[]): void {
  const seen = new Set<number>()
  for (const { variantId } of lines) {
    if (seen.has(variantId)) refuse(`${nameOfVariant(goods, variantId)}重复，同一规格只能盘点一行`)
    seen.add(variantId)
  }
}

function totalsOf(lines: readonly Count[]) {
  const counts = lines.filter(({ isCounted }) => isCounted)
  const differences = counts.map(differenceOf)
  return {
    booked: sumQuantities(counts.map((line) => inLineUnit(line, line.booked))),
    counted: sumQuantities(counts.map(({ counted }) => counted)),
    surplus: sumQuantities(differences.filter((difference) => difference.gt(0))),
    loss: sumQuantities(differences.filter((difference) => difference.lt(0))).abs(),
  }
}

export function saveStockTake(caller: Caller, form: StockTakeForm): StockTake {
  const { book } = caller
  const stored = form.checkId ? stockTakeFor(caller, form.checkId, 'edit') : undefined
  const { goods, head } = beginHead(caller, STOCK_TAKE, stored, form)
  const isSameWarehouse = stored?.warehouseId === head.warehouseId

  const lines = resolveLines(book, goods, form.product_data, stored ? countsOf(book, stored) : []).map(
    (line): Count => {
      const { posted, former, columns } = line
      // A line keeps the book of its day, so that an edit next week does not change the count.
      const isKept = isSameWarehouse && former?.variantId === columns.variantId
      const { booked, bookedSerials, bookedAsOf } = isKept ? former : readBook(goods, head.warehouseId, line)
      const counted = posted.actual_quantity ?? NO_QUANTITY
      checkQuantity(goods, columns, counted)
      return {
        ...columns,
        booked,
        bookedSerials,
        bookedAsOf,
        isCounted: posted.actual_quantity !== null || !m_isEmptyStr(posted.profit_loss_quantity),
        counted,
        foundSerials: line.product.hasSerials ? posted.serial_sn : [],
      }
    },
  )
  refuseRepeatedGoods(goods, lines)
  refuseRepeatedSerial(lines)

  const values = { ...head, ...totalsOf(lines) }
  const stockTake = stored ? stockTakeRecords.update(book, stored, values) : stockTakeRecords.insert(book, values)
  replaceLines(book, stockTakeLines, stockTake.id, lines)
  finishSave(caller, STOCK_TAKE, stockTake, stored ? '修改' : '新增', form)
  return stockTake
}
