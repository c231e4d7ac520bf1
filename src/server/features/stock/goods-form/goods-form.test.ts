import { expect, test } from 'vitest'
import { GoodsServiceUrl, StockServiceUrl } from '@/domain/services'
import { firstWarehouse, ownGoodsOf } from '@/server/engines/catalogue'
import { useTestServer } from '@/server/testing'
import { addGoods } from '@/server/testing/goods'

const server = useTestServer()

const saving = (name: string, item: object[], specId?: number) =>
  ({ action: 'SaveSpec', specId, specList: JSON.stringify({ name, item }) }) as const

test('an item of the library keeps its own id and can take no other, through either service', async () => {
  const owner = await server.register()
  const library = async () => (await owner.ok(StockServiceUrl, { action: 'GetSpecList' })).SpecList
  const { variantId } = addGoods(owner, '螺丝')
  const { specId } = await owner.ok(StockServiceUrl, saving('颜色', [{ name: '黑' }]))
  const black = (await library())[0]?.item[0]?.id

  const items = [
    { spec_item_id: black, spec_item_name: '墨黑' },
    { spec_item_id: black, spec_item_name: '白' },
    { spec_item_id: variantId, spec_item_name: '灰' },
  ]
  const spec_group_list = JSON.stringify([
    { spec_name: '色号', spec_item_list: items },
    { spec_name: '尺码', spec_item_list: [{ spec_item_id: 0, spec_item_name: 'M' }] },
  ])
  await owner.ok(GoodsServiceUrl, { action: 'SaveSpec', id: specId, spec_group_list })
  const specs = await library()
  expect(specs).toMatchObject([
    { id: specId, name: '色号', item: [{ id: black, name: '墨黑' }, {}, {}] },
    { name: '尺码' },
  ])
  expect(new Set([variantId, ...specs.flatMap(({ item }) => item.map(({ id }) => id))]).size).toBe(5)

  expect(await owner.refused(StockServiceUrl, saving('尺码', [{ name: 'L' }], specId))).toBe('名称“尺码”已存在')
  expect(await owner.refused(StockServiceUrl, saving('材质', [{ name: '棉' }, { name: '棉 ' }]))).toBe('规格项“棉”重复')
  await owner.ok(StockServiceUrl, { action: 'DeleteSpec', specId })
  expect(await library()).toMatchObject([{ name: '尺码' }])
})

test('preset prices are the catalogue’s, and a role without sale prices neither reads nor overwrites them', async () => {
  const owner = await server.register()
  const keeper = await server.addMember(owner, { grants: { stock_product_list: ['edit'] } })
  const { productId, variantId: spec_id } = addGoods(owner, '螺丝')
  await owner.ok(GoodsServiceUrl, { action: 'SavePresetPrice', spec_id, price2: '1.125', price5: 3 })

  const { PriceInfo } = await keeper.ok(GoodsServiceUrl, { action: 'GetPresetPriceInfo', spec_id })
  expect(Object.values(PriceInfo).join('')).toBe('')
  expect(await keeper.refused(GoodsServiceUrl, { action: 'SavePresetPrice', spec_id, ...PriceInfo })).toContain('权限')
  const { ProductInfo } = await owner.ok(StockServiceUrl, { action: 'GetProductInfo', productId })
  expect(ProductInfo.spec_options).toMatchObject([{ preset_price1: '', preset_price2: '1.125', preset_price5: '3.00' }])
})

test('a note of initial stock keeps its cost when a role without costs edits it', async () => {
  const owner = await server.register()
  const keeper = await server.addMember(owner, { grants: { stock_product_list: ['edit'] } })
  const warehouse_id = firstWarehouse(ownGoodsOf(owner.book)).id
  const note = { action: 'SaveInitStock', spec_id: '黑色,M', warehouse_id, stock_num: 2, init_cost: 20 } as const
  const { id } = await owner.ok(GoodsServiceUrl, note)
  await keeper.ok(GoodsServiceUrl, { ...note, id, stock_num: 3, init_cost: 1 })

  const read = { action: 'GetInitStockInfo', id } as const
  expect((await keeper.ok(GoodsServiceUrl, read)).StockInfo.init_cost).toBe('')
  expect((await owner.ok(GoodsServiceUrl, read)).StockInfo).toMatchObject({
    spec_name: '黑色+M',
    stock_num: '3',
    init_cost: '20.00',
  })
})
