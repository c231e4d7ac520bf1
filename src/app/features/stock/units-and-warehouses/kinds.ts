/** Units and warehouses are two flat lists of names, kept and picked in the same way. */
import { postHttp } from '@/app/core/http'
import { navigateTo } from '@/app/platform/navigation'
import type { AnswerOf } from '@/app/ui/picker/channel'
import { usePickerList, type PickerList } from '@/app/ui/picker/use-picker-list'
import type { Named } from '@/domain/master-data'
import type { ModuleKey } from '@/domain/permissions'
import { StockServiceUrl } from '@/domain/services'
import type { UnitRow, WarehouseRow } from '@/protocol/stock/units-and-warehouses'

export type EntryKind = 'unit' | 'warehouse'

export interface Entry extends Named {
  tag: string | false
}

interface Kind {
  noun: string
  module: ModuleKey
  useAll(): PickerList<Entry>
  useChoices(): PickerList<Entry>
  openForm(id?: number): unknown
  addsFromPicker: boolean
  answer(entry: Entry, returnType?: string): AnswerOf<'commonSelectErpUnit' | 'commonSelectWarehouse'>
}

function unitEntry({ id, unit_name, allow_decimal }: UnitRow): Entry {
  return { id, name: unit_name, tag: Number(allow_decimal) === 1 && '允许为小数' }
}

function warehouseEntry({ id, warehouse_name, init_stock_count }: WarehouseRow): Entry {
  return { id, name: warehouse_name, tag: init_stock_count > 0 && `初始库存: ${init_stock_count}` }
}

const useUnits = () =>
  usePickerList({
    paged: false,
    load: (fields) => postHttp(StockServiceUrl, { action: 'GetUnitList', ...fields }),
    rows: (reply) => reply.UnitList.map(unitEntry),
    reloadOn: ['refresh_erp_unit'],
  })

export const KINDS: Record<EntryKind, Kind> = {
  unit: {
    noun: '单位',
    module: 'stock_unit',
    useAll: useUnits,
    useChoices: useUnits,
    openForm: (unit_id) => navigateTo('addErpUnit', { unit_id }),
    addsFromPicker: true,
    answer: ({ id, name }, returnType) => ({ return_type: returnType || 'unit_type', unit_id: id, unit_name: name }),
  },
  warehouse: {
    noun: '仓库',
    module: 'stock_warehouse',
    useAll: () =>
      usePickerList({
        paged: false,
        load: () => postHttp(StockServiceUrl, { action: 'GetWarehouseList' }),
        rows: (reply) => reply.WarehouseList.map(warehouseEntry),
        reloadOn: ['refresh_erp_warehouse'],
      }),
    useChoices: () =>
      usePickerList({
        load: (fields) => postHttp(StockServiceUrl, { action: 'GetWarehouseList', ...fields }),
        rows: (reply) => reply.WarehouseList.map((row): Entry => ({ ...warehouseEntry(row), tag: false })),
        reloadOn: ['Erp_Warehouse_List_Page_Refresh'],
      }),
    openForm: (warehouse_id) => navigateTo('addErpWarehouse', { warehouse_id }),
    addsFromPicker: false,
    answer: ({ id, name }, returnType) => ({
      return_type: returnType || 'warehouse_type',
      warehouse_id: id,
      warehouse_name: name,
    }),
  },
}
