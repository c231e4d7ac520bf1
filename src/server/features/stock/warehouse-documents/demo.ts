import { FIRST_WAREHOUSE } from '@/domain/goods'
import { GoodsServiceUrl, StockServiceUrl } from '@/domain/services'
import { MOVING_TYPE } from '@/domain/stock'
import { products, warehouses } from '@/server/db/tables/catalogue'
import { demoStep, type Demo } from '@/server/demo'

const SHOP = '西溪门店仓'

function requestsOf({ owner, bookkeeper, idOf, daysAgo }: Demo) {
  return {
    ok: owner.ok,
    line: (name: string, unit: string, fields: object) => ({ product_id: idOf(products, name), unit, ...fields }),
    head: (warehouse: string, days: number, remark: string, lines: object[]) => ({
      warehouse_id: idOf(warehouses, warehouse),
      date: daysAgo(days),
      employee_id: bookkeeper.employeeId,
      remark,
      product_data: JSON.stringify(lines),
    }),
  }
}

async function countTheShop(demo: Demo) {
  const { ok, line, head } = requestsOf(demo)
  const count = async (...given: Parameters<typeof head>) =>
    (await ok(StockServiceUrl, { action: 'SaveCheck', ...head(...given) })).id
  const post = (checkId: number) => ok(StockServiceUrl, { action: 'CheckPosting', checkId, product_list: '[]' })

  await post(
    await count(SHOP, 6, '门店月末盘点', [
      line('安吉白茶', '盒', { actual_quantity: 38, remark: '两盒拆作试饮' }),
      line('恒温煮茶器', '台', { actual_quantity: 1, serial_sn: ['ZC2O01'], remark: '样机未入账' }),
    ]),
  )
  const [misread] = (await ok(StockServiceUrl, { action: 'GetProductSNList', keyword: 'ZC2O01' })).ProductSNList
  await ok(StockServiceUrl, {
    action: 'SaveSerialNumber',
    SerialNumberId: Number(misread?.id),
    serial_number: 'ZC2001',
  })
  await ok(GoodsServiceUrl, { action: 'SaveGoodsSN', warehouse_id: demo.idOf(warehouses, SHOP), sn_list: '["ZS01"]' })

  const nuts = [line('临安山核桃', '千克', { actual_quantity: 84.2 })]
  const checkId = await count(FIRST_WAREHOUSE, 1, '炒货抽盘，待复称', nuts)
  await post(checkId)
  await ok(StockServiceUrl, { action: 'RevokePosting', checkId })
  await ok(StockServiceUrl, { action: 'DeleteCheck', checkId: await count(SHOP, 0, '误录', nuts) })
}

async function transfer(demo: Demo) {
  const { ok, line, head } = requestsOf(demo)
  const save = async (to: string, ...given: Parameters<typeof head>) => {
    const to_warehouse_id = demo.idOf(warehouses, to)
    return (await ok(StockServiceUrl, { action: 'SaveAllocation', to_warehouse_id, ...head(...given) })).id
  }

  const allocationId = await save(FIRST_WAREHOUSE, SHOP, 4, '样机退回总仓检修', [
    line('恒温煮茶器', '台', { quantity: 1 }),
  ])
  const { allocationInfo } = await ok(StockServiceUrl, { action: 'GetAllocationInfo', allocationId })
  const { warehouse_id, product_list } = allocationInfo
  const moved = product_list.map(({ id }) => ({ id, warehouse_id, this_quantity: 1, serial_sn: ['ZC2001'] }))
  await ok(StockServiceUrl, {
    action: 'StockInOut',
    data_id: allocationId,
    op_type: MOVING_TYPE.Transfer,
    product_data: JSON.stringify(moved),
  })

  const supplies = [
    line('安吉白茶', '箱', { quantity: 2 }),
    line('江南茶礼', '套', { quantity: 6, remark: '元旦陈列' }),
  ]
  await save(SHOP, FIRST_WAREHOUSE, 1, '门店补货', supplies)
  await ok(StockServiceUrl, {
    action: 'DeleteAllocation',
    allocationId: await save(SHOP, FIRST_WAREHOUSE, 0, '误录', supplies),
  })
}

export default [demoStep('finish', countTheShop), demoStep('finish', transfer)]
