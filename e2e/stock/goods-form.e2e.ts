import { CategoryServiceUrl, StockServiceUrl } from '@/domain/services'
import { expect, holdBack, runSql, test, type Api, type App } from '../support/index.ts'

const group = (app: App, name: string) => app.top.getByRole('group', { name, exact: true })
const salePrice = (app: App, block: string) => group(app, block).getByPlaceholder('产品售价')

async function productNamed(api: Api, keyword: string) {
  const { ProductList } = await api.ok(StockServiceUrl, { action: 'GetProductList', keyword })
  const productId = ProductList[0]?.id ?? 0
  return (await api.ok(StockServiceUrl, { action: 'GetProductInfo', productId })).ProductInfo
}

async function edit(app: App) {
  await app.operate('编辑')
  await app.isOn('addGoods')
}

async function typeGroup(app: App, name: string, [first = '', second = '']: string[]) {
  await app.fill('请输入规格名称', name)
  await app.fill('请输入规格项名称', first)
  await app.tap('新增规格项')
  await app.fill('请输入规格项名称', second)
}

async function applyToAll(app: App, button: string, price: string) {
  await app.tap(button)
  await app.fill('请输入价格', price)
  await app.tap('应用')
  await app.says('已应用全部')
  await app.tap('保存信息')
  await app.isOn('addGoods')
}

test('a shirt keeps its prices, barcodes and stock while its specs and units are edited', async ({ app, server }) => {
  const api = await app.signIn()
  await api.ok(StockServiceUrl, { action: 'SaveWarehouse', warehouse_name: '一号仓' })
  const category_list = JSON.stringify([{ category_name: '服装', child_data: [{ category_name: '上衣' }] }])
  await api.ok(CategoryServiceUrl, { action: 'SaveMultiCategory', category_type: 'producttype', category_list })

  await app.open('erpGoodsManage')
  await app.tap('添加')
  await app.turnTo('库存信息')
  await app.tap('保存提交')
  await app.says('请填写产品名称')
  await app.fill('产品名称', 'T恤')
  await app.tap('产品分类')
  await app.tap('服装')
  await app.tap('上衣')
  await app.isOn('addGoods')
  await app.pick('产品单位', '件')
  await app.tap('开启')
  await app.tap('产品副单位')
  await app.isOn('selectMultiErpUnit')
  await app.pick('请选择产品单位', '包')
  await app.fill('换算倍数', '6')
  await app.tap('新增副单位')
  await app.pick('请选择产品单位', '箱')
  await app.fill('换算倍数', '12')
  await app.tap('保存信息')

  await app.turnTo('规格/价格')
  await app.tap('多规格')
  await app.tap('新增规格')
  await app.isOn('addErpGoodsSpec')
  await typeGroup(app, '颜色', ['黑', '白'])
  await app.tap('新增规格')
  await typeGroup(app, '尺码', ['M', 'XL'])
  await app.tap('保存信息')
  await applyToAll(app, '批量设置销售价', '50')
  await applyToAll(app, '批量设置采购价', '18')
  await salePrice(app, '黑+M+箱').fill('560')
  await group(app, '黑+M+箱').getByText('设置更多预设价').click()
  await app.fill('预设价2', '550')
  await app.tap('保存信息')

  await app.turnTo('库存信息')
  await app.tap('新增初始库存')
  await app.tap('初始规格')
  await app.tap('黑+M')
  await app.pick('初始仓库', '一号仓')
  await app.fill('库存数量', '10')
  await app.fill('初始成本', '20')
  await app.submit('保存')
  await app.submit('保存提交')
  await expect(app.shown('.goods-item').filter({ hasText: 'T恤' })).toHaveText(/多规格.*库存: ?10/)

  // Finer than the book's two places, as after that setting was lowered.
  runSql(server, `update offers set sale_price = '560.125' where sale_price = '560.00'`)
  const first = await productNamed(api, 'T恤')
  const barcodes = first.spec_options.flatMap((option) => [option.bar_code, option.bar_code_1, option.bar_code_2])
  expect(new Set(barcodes.filter(Boolean)).size).toBe(12)

  await app.tap('T恤')
  await expect(app.shown('.option-card')).toHaveCount(4)
  await edit(app)
  await app.submit('保存提交')
  await app.isOn('erpGoodsDetail')
  expect(await productNamed(api, 'T恤')).toMatchObject({ stock_count: '10', spec_options: first.spec_options })

  await edit(app)
  await app.tap('产品单位')
  await app.says('产品有库存，不能更换主单位')
  await app.tap('产品副单位')
  await app.isOn('selectMultiErpUnit')
  await app.top.getByRole('button', { name: '删除' }).first().click()
  await app.tap('保存信息')
  await app.turnTo('规格/价格')
  await app.tap('编辑颜色')
  await app.isOn('addErpGoodsSpec')
  const items = group(app, '颜色').getByPlaceholder('请输入规格项名称')
  await items.first().fill('墨黑')
  await app.tap('删除规格项墨黑')
  await app.says('产品有库存，不能删除已有规格项')
  await group(app, '颜色').getByText('新增规格项').click()
  await items.last().fill('灰')
  await app.tap('保存信息')
  const finer = salePrice(app, '墨黑+M+箱')
  await expect(finer).toHaveValue('560.125')
  for (const key of ['End', 'Backspace', '6', '7']) await finer.press(key)
  await app.submit('保存提交')
  await expect(app.shown('.option-card')).toHaveCount(6)

  const { stock_count, spec_options } = await productNamed(api, 'T恤')
  expect(stock_count).toBe('10')
  expect(spec_options.map(({ spec_names }) => spec_names).join()).toBe('墨黑+M,墨黑+XL,白+M,白+XL,灰+M,灰+XL')
  expect(spec_options[0]).toMatchObject({
    id: first.spec_options[0]?.id,
    sale_price: '50.00',
    purchase_price: '18.00',
    sale_price_1: '560.126',
    preset_price2_1: '550.00',
    bar_code_1: first.spec_options[0]?.bar_code_2,
    init_set_list: [{ warehouse_name: '一号仓', stock_num: '10', init_cost: '20.00' }],
  })
})

test('an assembly takes each component once, and prices it by its quantity', async ({ app }) => {
  const api = await app.signIn()
  await app.open('addGoods', { product_type: 2 })
  await app.fill('产品名称', '香榧双袋装')
  await app.pick('产品分类', '礼盒')
  await app.pick('产品单位', '套')
  await app.turnTo('组装产品')
  for (const _ of ['picked', 'picked again']) {
    await app.tap('选择组装产品')
    // The second time, the form shows that name too.
    await expect(app.text('选好了')).toBeVisible()
    await app.tap('诸暨香榧')
    await app.tap('选好了')
    await expect(app.text('共选择1个产品')).toBeVisible()
  }
  await app.tap('编辑诸暨香榧')
  await app.fill('请输入组装数量', '0')
  await app.tap('保存')
  await app.says('请填写组装数量')
  await app.fill('请输入组装数量', '2')
  await app.tap('保存')
  await expect(app.text('合计: 176.00')).toBeVisible()
  await app.submit('保存提交')

  const { product_list } = await productNamed(api, '香榧双袋装')
  expect(product_list).toMatchObject([{ product_name: '诸暨香榧', quantity: '2', amount: '176.00' }])
})

test('the serial numbers of goods in stock do not go without a question', async ({ app }) => {
  const api = await app.signIn()
  await app.open('addGoods', { goods_id: (await productNamed(api, '恒温煮茶器')).id })
  const serials = app.top.getByRole('radiogroup', { name: '启用序列号' })
  const off = serials.getByRole('radio', { name: '关闭' })
  await app.tap(off)
  await app.answer('取消')
  await expect(off).not.toBeChecked()
  await app.tap(off)
  await app.answer()
  await expect(off).toBeChecked()
})

test('a slow page for serial numbers does not open once the sheet that asked for them is closed', async ({
  app,
  page,
}) => {
  await app.signIn()
  await app.open('addGoods')
  await app.pick('产品单位', '套')
  await app.tap(app.top.getByRole('radiogroup', { name: '启用序列号' }).getByRole('radio', { name: '启用' }))
  await app.turnTo('库存信息')
  await app.tap('新增初始库存')
  const { held } = await holdBack(page, '**/assets/EntryPage-*.js')
  await app.text('录入序列号').click()
  const code = await held
  await page.goBack()
  await page.getByText('新增初始库存').first().click()
  await code.continue()
  await app.tap('录入序列号')
  await app.isOn('addErpGoodsSN')
  await app.fill('请输入序列号', 'K1')
  await app.tap('保存')
  await expect(app.text('1')).toBeVisible()
})
