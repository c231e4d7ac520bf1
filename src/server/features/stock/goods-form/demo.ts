import { FIRST_WAREHOUSE } from '@/domain/goods'
import { GoodsServiceUrl, StockServiceUrl } from '@/domain/services'
import { warehouses } from '@/server/db/tables/catalogue'
import { demoStep, type Member } from '@/server/demo'
import { ownGoodsOf, variantRecords } from '@/server/engines/catalogue'

function addSpec(owner: Member, name: string, items: string[]) {
  const specList = JSON.stringify({ name, item: items.map((item) => ({ name: item })) })
  return owner.ok(StockServiceUrl, { action: 'SaveSpec', specList })
}

export default [
  demoStep('master data', async ({ owner, idOf }) => {
    await addSpec(owner, '净含量', ['100g', '250g', '500g'])
    const { specId: id } = await addSpec(owner, '等级', ['特级', '一级'])
    const { SpecInfo } = await owner.ok(GoodsServiceUrl, { action: 'GetSpecInfo', id })
    const grades = { ...SpecInfo, spec_item_list: [...SpecInfo.spec_item_list, { spec_item_name: '二级' }] }
    await owner.ok(GoodsServiceUrl, { action: 'SaveSpec', id, spec_group_list: JSON.stringify([grades]) })

    const note = await owner.ok(GoodsServiceUrl, {
      action: 'SaveInitStock',
      spec_id: '黑色,M',
      warehouse_id: idOf(warehouses, FIRST_WAREHOUSE),
      stock_num: 12,
      init_cost: 35,
    })
    await owner.ok(GoodsServiceUrl, { action: 'GetInitStockInfo', id: note.id })
  }),
  demoStep('finish', async ({ owner }) => {
    const spec_id = variantRecords.all(ownGoodsOf(owner.book))[0]?.id ?? 0
    const { PriceInfo } = await owner.ok(GoodsServiceUrl, { action: 'GetPresetPriceInfo', spec_id })
    await owner.ok(GoodsServiceUrl, { action: 'SavePresetPrice', spec_id, ...PriceInfo })
  }),
]
