import { and, desc, eq } from 'drizzle-orm'
import { fromCents } from '@/domain/money'
import { NO_QUANTITY, quantityText } from '@/domain/quantity'
import { STOCK_RELATION } from '@/domain/stock'
import { stockTransferActions, type TransferRow } from '@/protocol/stock/transfers'
import type { Book } from '@/server/db/book'
import { matching, pageOf } from '@/server/db/search'
import { products } from '@/server/db/tables/catalogue'
import { movements, serialFlows, serials } from '@/server/db/tables/stock'
import { listRights } from '@/server/engines/access'
import { attachmentsOf } from '@/server/engines/attachments'
import { toActionList } from '@/server/engines/audit'
import { goodsNamedBy, inLineUnit, priceFilter, stillReaches, warehouseRecords } from '@/server/engines/catalogue'
import { logDocument, removeDocuments, versionOf, viewDocument } from '@/server/engines/documents'
import { joinVersions, partVersion } from '@/server/engines/edit-versions'
import { stockOf } from '@/server/engines/stock'
import { action } from '@/server/http/action'
import { headRow, headsFound } from '../heads'
import { describeLine } from '../lines'
import { stockTransfers, type Transfer } from '../tables'
import {
  destinationOf,
  linesOfTransfer,
  TRANSFER,
  TRANSFER_TABLES,
  transferFor,
  transferOperations,
} from '../transfers/kind'
import { saveTransfer } from '../transfers/save'

function statusOf({ hasMoved, isFinished }: Transfer): string {
  if (isFinished) return '已出库'
  return hasMoved ? '部分出库' : '待出库'
}

function transferRow(book: Book, transfer: Transfer): TransferRow {
  return {
    ...headRow(book, transfer),
    order_no: transfer.number,
    to_warehouse_id: transfer.toWarehouseId,
    to_warehouse_name: warehouseRecords.get(goodsNamedBy(book, transfer), transfer.toWarehouseId).name,
    status_cn: statusOf(transfer),
    quantity: quantityText(transfer.quantity),
  }
}

function serialsCarried({ db }: Book, { id }: Transfer) {
  return db
    .selectDistinct({ product_name: products.name, serial_number: serials.code })
    .from(movements)
    .innerJoin(serialFlows, eq(serialFlows.movementId, movements.id))
    .innerJoin(serials, eq(serials.id, serialFlows.serialId))
    .innerJoin(products, eq(products.id, serials.productId))
    .where(and(eq(movements.documentId, id), eq(movements.relationType, STOCK_RELATION.TransferOut)))
    .orderBy(movements.id, serials.id)
    .all()
}

export const getTransfers = action(stockTransferActions.GetAllocationList, {
  right: listRights('stock_allocation'),
  run({ book }, { to_warehouse_id, ...search }) {
    const { limit, offset } = pageOf(search)
    const { id, number, toWarehouseId } = stockTransfers
    const found = book.db
      .select()
      .from(stockTransfers)
      .where(and(headsFound(book, TRANSFER_TABLES, search, number), matching(toWarehouseId, to_warehouse_id)))
      .orderBy(desc(id))
      .limit(limit)
      .offset(offset)
      .all()
    return { AllocationList: found.map((transfer) => transferRow(book, transfer)) }
  },
})

export const getTransfer = action(stockTransferActions.GetAllocationInfo, {
  right: ['stock_allocation', 'view'],
  run(caller, { allocationId }) {
    const { book } = caller
    const transfer = viewDocument(caller, TRANSFER, allocationId)
    const goods = goodsNamedBy(book, transfer)
    const priced = priceFilter(caller, 'purchase')
    // Once a share has ended, the other book's present stock is no longer told.
    const isReached = stillReaches(book, transfer)
    const product_list = linesOfTransfer(book, transfer).map((line) => ({
      ...describeLine(caller, goods, line),
      quantity: quantityText(line.quantity),
      balance: quantityText(line.quantity.minus(line.moved)),
      stock_count: quantityText(
        isReached ? inLineUnit(line, stockOf(goods, line.variantId, transfer.warehouseId)) : NO_QUANTITY,
      ),
      purchase_price: priced(line.price),
      amount: priced(fromCents(line.amount)),
    }))
    return {
      allocationInfo: {
        ...transferRow(book, transfer),
        amount: fromCents(transfer.amount),
        product_list,
        sn_flow: serialsCarried(book, transfer),
        attach_list: attachmentsOf(caller, allocationId),
        ...joinVersions(versionOf(book, TRANSFER, transfer), partVersion(book, transfer, destinationOf(transfer))),
        action_list: toActionList(transferOperations(caller, transfer)),
      },
    }
  },
})

export const save = action(stockTransferActions.SaveAllocation, {
  right: ({ allocationId }) => ['stock_allocation', allocationId ? 'edit' : 'add'],
  run: (caller, form) => ({ id: saveTransfer(caller, form).id }),
})

export const remove = action(stockTransferActions.DeleteAllocation, {
  right: ['stock_allocation', 'delete'],
  run(caller, { allocationId }) {
    const transfer = transferFor(caller, allocationId, 'delete')
    removeDocuments(caller.book, TRANSFER, eq(stockTransfers.id, allocationId))
    logDocument(caller, TRANSFER, transfer, '删除')
  },
})
