import { StockServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

export default [
  demoStep('lists', async ({ owner }) => {
    const { UnitList } = await owner.ok(StockServiceUrl, { action: 'GetUnitList' })
    for (const { id: unitId, unit_name } of UnitList)
      await owner.ok(StockServiceUrl, { action: 'SaveUnit', unitId, unit_name, allow_decimal: 0 })
    for (const unit_name of ['罐', '提', '台'])
      await owner.ok(StockServiceUrl, { action: 'SaveUnit', unit_name, allow_decimal: 0 })
    await owner.ok(StockServiceUrl, { action: 'SaveUnit', unit_name: '千克', allow_decimal: 1, remark: '散装称重' })

    const addWarehouse = async (warehouse_name: string) =>
      (await owner.ok(StockServiceUrl, { action: 'SaveWarehouse', warehouse_name })).warehouseId
    const [to_warehouse_id, warehouse_id] = [await addWarehouse('西溪门店仓'), await addWarehouse('门店临时仓')]
    await owner.ok(StockServiceUrl, { action: 'WarehouseMerge', warehouse_id, to_warehouse_id })
  }),
]
