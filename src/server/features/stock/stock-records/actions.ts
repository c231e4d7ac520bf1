import { stockRecordActions as declared } from '@/protocol/stock/stock-records'
import { listRights } from '@/server/engines/access'
import { action } from '@/server/http/action'
import { stockBalance } from './balance'
import { stockFlow } from './flow'
import { stockWarnings } from './warnings'

/** One document's movements are shown to whoever may read that document. */
export const getStockInventory = action(declared.GetStockInventory, {
  right: ({ relation_id }) => (relation_id ? 'none' : listRights('stock_inventory')),
  run: stockFlow,
})

export const getStockBalance = action(declared.GetStockBalance, {
  right: listRights('stock_balance'),
  run: stockBalance,
})

export const getStockForewarn = action(declared.GetStockForewarn, {
  right: listRights('stock_forewarn'),
  run: stockWarnings,
})
