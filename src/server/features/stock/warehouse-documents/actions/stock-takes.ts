import { and, desc, eq } from 'drizzle-orm'
import { differenceText, quantityText, type Quantity } from '@/domain/quantity'
import { STOCK_TAKE_STATUS } from '@/domain/stock'
import { stockTakeActions, type StockTakeRow } from '@/protocol/stock/stock-takes'
import type { Book } from '@/server/db/book'
import { pageOf } from '@/server/db/search'
import { listRights } from '@/server/engines/access'
import { attachmentsOf } from '@/server/engines/attachments'
import { toActionList } from '@/server/engines/audit'
import { goodsNamedBy, inLineUnit } from '@/server/engines/catalogue'
import { logDocument, removeDocuments, versionOf, viewDocument } from '@/server/engines/documents'
import { action } from '@/server/http/action'
import { headRow, headsFound } from '../heads'
import { describeLine } from '../lines'
import {
  countsOf,
  differenceOf,
  STOCK_TAKE,
  STOCK_TAKE_TABLES,
  stockTakeFor,
  stockTakeOperations,
} from '../stock-takes/kind'
import { postStockTake, revokePosting } from '../stock-takes/posting'
import { saveStockTake } from '../stock-takes/save'
import { stockTakes, type StockTake } from '../tables'

const { Waiting, Posted } = STOCK_TAKE_STATUS

const SORT_COLUMNS = { 1: stockTakes.id, 2: stockTakes.date, 3: stockTakes.updatedAt }

function stockTakeRow(book: Book, stockTake: StockTake, total: Quantity): StockTakeRow {
  return {
    ...headRow(book, stockTake),
    status: stockTake.isFinished ? Posted : Waiting,
    quantity: quantityText(total),
    profit_quantity: quantityText(stockTake.surplus),
    loss_quantity: quantityText(stockTake.loss),
  }
}

export const getStockTakes = action(stockTakeActions.GetCheckList, {
  right: listRights('stock_check'),
  run({ book }, { status, sort_order, ...search }) {
    const { limit, offset } = pageOf(search)
    const inState = status ? eq(stockTakes.isFinished, status === Posted) : undefined
    const found = book.db
      .select()
      .from(stockTakes)
      .where(and(headsFound(book, STOCK_TAKE_TABLES, search), inState))
      .orderBy(desc(SORT_COLUMNS[sort_order ?? 1]), desc(stockTakes.id))
      .limit(limit)
      .offset(offset)
      .all()
    return { CheckList: found.map((stockTake) => stockTakeRow(book, stockTake, stockTake.booked)) }
  },
})

export const getStockTake = action(stockTakeActions.GetCheckInfo, {
  right: ['stock_check', 'view'],
  run(caller, { checkId }) {
    const { book } = caller
    const stockTake = viewDocument(caller, STOCK_TAKE, checkId)
    const goods = goodsNamedBy(book, stockTake)
    const product_list = countsOf(book, stockTake).map((line) => ({
      ...describeLine(caller, goods, line),
      quantity: quantityText(inLineUnit(line, line.booked)),
      actual_quantity: line.isCounted ? quantityText(line.counted) : '',
      profit_loss_quantity: line.isCounted ? differenceText(differenceOf(line)) : '0',
      serial_sn: line.foundSerials,
    }))
    return {
      checkInfo: {
        ...stockTakeRow(book, stockTake, stockTake.counted),
        product_list,
        attach_list: attachmentsOf(caller, checkId),
        ...versionOf(book, STOCK_TAKE, stockTake),
        action_list: toActionList(stockTakeOperations(caller, stockTake)),
      },
    }
  },
})

export const save = action(stockTakeActions.SaveCheck, {
  right: ({ checkId }) => ['stock_check', checkId ? 'edit' : 'add'],
  run: (caller, form) => ({ id: saveStockTake(caller, form).id }),
})

export const post = action(stockTakeActions.CheckPosting, {
  right: ['stock_check', 'edit'],
  run: (caller, { checkId, product_list }) =>
    postStockTake(caller, stockTakeFor(caller, checkId, 'posting'), product_list),
})

export const revoke = action(stockTakeActions.RevokePosting, {
  right: ['stock_check', 'edit'],
  run: (caller, { checkId }) => revokePosting(caller, stockTakeFor(caller, checkId, 'revoke_posting')),
})

export const remove = action(stockTakeActions.DeleteCheck, {
  right: ['stock_check', 'delete'],
  run(caller, { checkId }) {
    const stockTake = stockTakeFor(caller, checkId, 'delete')
    removeDocuments(caller.book, STOCK_TAKE, eq(stockTakes.id, checkId))
    logDocument(caller, STOCK_TAKE, stockTake, '删除')
  },
})
