/** The two flat lists of the catalogue: what goods are counted in, and where they are kept. */
import { z } from 'zod'
import { StockServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { flag, id, optionalId, paging, requiredText, text } from '../fields'
import { sortNumber } from '../master-data/records'

export interface UnitRow {
  id: number
  unit_name: string
  allow_decimal: 0 | 1
  sort_order: number
  remark: string
}

export interface WarehouseRow {
  id: number
  warehouse_name: string
  /** How many entries of initial stock name it. */
  init_stock_count: number
}

const keyword = text('关键词')
const ofUnit = z.object({ unitId: id('单位') })
const ofWarehouse = z.object({ warehouseId: id('仓库') })

export const unitActions = declareActions(StockServiceUrl, {
  GetUnitList: { request: z.object({ keyword }), reply: reply<{ UnitList: UnitRow[] }>() },
  GetUnitInfo: { request: ofUnit, reply: reply<{ UnitInfo: UnitRow }>() },
  SaveUnit: {
    request: z.object({
      unitId: optionalId('单位'),
      unit_name: requiredText('单位名称', 20),
      allow_decimal: flag('是否为小数'),
      sort_order: sortNumber(),
      remark: text('备注'),
    }),
    reply: reply<{ unitId: number }>(),
  },
  DeleteUnit: { request: ofUnit, reply: reply() },
})

export const warehouseActions = declareActions(StockServiceUrl, {
  GetWarehouseList: { request: z.object({ keyword, ...paging }), reply: reply<{ WarehouseList: WarehouseRow[] }>() },
  GetWarehouseInfo: {
    request: ofWarehouse,
    reply: reply<{ WarehouseInfo: Pick<WarehouseRow, 'id' | 'warehouse_name'> }>(),
  },
  SaveWarehouse: {
    request: z.object({ warehouseId: optionalId('仓库'), warehouse_name: requiredText('仓库名称', 50) }),
    reply: reply<{ warehouseId: number }>(),
  },
  DeleteWarehouse: { request: ofWarehouse, reply: reply() },
  WarehouseMerge: { request: z.object({ warehouse_id: id('仓库'), to_warehouse_id: id('目标仓库') }), reply: reply() },
})

declare module '../declare' {
  interface StockService extends Declared<typeof unitActions>, Declared<typeof warehouseActions> {}
}
