import { firstRepeat } from '@/domain/unit-codes'
import { serialActions, serialNoteActions } from '@/protocol/stock/serials'
import { now } from '@/server/db/clock'
import { refuse } from '@/server/db/refusal'
import { listRights } from '@/server/engines/access'
import { editableGoodsOf, goodsRecords, nameOfVariant, warehouseRecords } from '@/server/engines/catalogue'
import { writeLog } from '@/server/engines/log'
import { renameSerial, serialRecords } from '@/server/engines/stock'
import { action } from '@/server/http/action'
import { serialFlow, serialList } from './lists'
import { serialNotes } from './tables'

const noteRecords = goodsRecords(serialNotes, '序列号')

export const getSerials = action(serialActions.GetProductSNList, {
  // Whoever fills in a document must be able to choose among one product's.
  right: ({ product_id }) => (product_id ? 'none' : listRights('stock_product_sn')),
  run: ({ book }, search) => serialList(book, search),
})

export const getSerialFlow = action(serialActions.GetProductSNFlow, {
  right: listRights('stock_product_list'),
  run: ({ book }, search) => ({ ProductSNFlow: serialFlow(book, search) }),
})

export const correctSerial = action(serialActions.SaveSerialNumber, {
  right: [
    ['stock_product_sn', 'edit'],
    ['stock_product_list', 'edit'],
  ],
  run(caller, { SerialNumberId, serial_number }) {
    const goods = editableGoodsOf(caller.book)
    const serial = serialRecords.get(goods, SerialNumberId)
    renameSerial(goods, serial, serial_number)
    const detail = `${nameOfVariant(goods, serial.variantId)}的序列号${serial.code}改为${serial_number}`
    writeLog(caller, { operation: '修改', detail, recordId: serial.productId })
  },
})

export const noteSerials = action(serialNoteActions.SaveGoodsSN, {
  right: [
    ['stock_product_sn', 'add'],
    ['stock_product_list', 'add'],
    ['stock_product_list', 'edit'],
  ],
  run(caller, { warehouse_id, sn_list: codes }) {
    const goods = editableGoodsOf(caller.book)
    const warehouse = warehouseRecords.get(goods, warehouse_id)
    const repeat = firstRepeat(codes)
    if (codes.length === 0) refuse('请至少录入一个序列号')
    if (repeat) refuse(`序列号“${repeat}”重复`)
    noteRecords.insert(goods, { warehouseId: warehouse.id, codes, createdAt: now() })
    writeLog(caller, { operation: '新增', detail: `为${warehouse.name}登记${codes.length}个序列号` })
  },
})
