import { StockServiceUrl } from '@/domain/services'
import { firstRow } from '../support/database.ts'
import { expect, test, type App } from '../support/index.ts'

const editedNames = (app: App) =>
  expect.poll(() => app.top.locator('input.name').evaluateAll((all: HTMLInputElement[]) => all.map((it) => it.value)))

test('classes are added from their picker, survive a delete beside them, and are merged', async ({ app }) => {
  await app.signIn()
  await app.open('commonSelectErpGoodsClassify')
  await app.tap('添加')
  await app.isOn('erpGoodsClassify')
  await app.tap('添加一级分类')
  await app.tap('保存分类')
  await app.says('一级分类名称不能为空')
  await app.top.getByPlaceholder('一级分类名称').first().fill('服装')
  await app.tap('添加服装的下级')
  await app.fill('二级分类名称', '上衣')

  await app.tap('展开茶叶')
  await app.tap('展开绿茶')
  await app.tap('删除碧螺春')
  await app.answer()
  await app.says('删除成功')
  await app.settle()
  await editedNames(app).toEqual(['服装', '茶叶', '绿茶', '龙井', '白茶', '坚果炒货', '茶具电器', '礼盒'])
  await app.submit('保存分类')

  await app.isOn('commonSelectErpGoodsClassify')
  await app.tap('展开茶叶')
  await app.fill('请输入搜索关键词', '衣')
  await expect(app.top.locator('.class-row')).toHaveText(['服装', '上衣'])
  await app.fill('请输入搜索关键词', '')
  await expect(app.text('绿茶')).toBeVisible()

  await app.tap('添加')
  await app.tap('更多')
  await app.tap('合并分类')
  await app.tap('待合并分类')
  await app.tap('茶叶')
  await expect(app.text('当前分类深度: 3 级，可选目标分类: 一级')).toBeVisible()
  await app.tap('目标分类')
  await app.tap('展开服装')
  await expect(app.top.locator('.class-row .text')).toHaveText(['坚果炒货', '茶具电器', '礼盒', '服装'])
  await app.tap('服装')
  await app.submit('保存')
  await app.isOn('erpGoodsClassify')
  await editedNames(app).toEqual(['坚果炒货', '茶具电器', '礼盒', '服装'])
})

test('a unit added from the picker becomes a vice unit, and a warehouse is merged away', async ({ app, server }) => {
  const api = await app.signIn()
  await app.open('selectMultiErpUnit', { unitId: 1, unitName: '盒' })
  await app.tap('请选择产品单位')
  await app.tap('添加')
  await app.fill('单位名称', '打')
  await app.submit('保存')
  await app.tap('打')
  await app.tap('保存信息')
  await app.says('请填写第1个副单位的换算倍数')
  await app.fill('换算倍数', '0.5')
  await app.tap('保存信息')
  await app.isOn('home')

  await app.open('erpWarehouse')
  await app.tap('添加')
  await app.fill('仓库名称', '二号仓')
  await app.submit('保存')
  await app.tap('默认仓库')
  await app.tap('合并仓库')
  await app.tap('确定合并')
  await app.says('请选择目标仓库')
  await app.tap('二号仓')
  await app.tap('确定合并')
  await app.says('该仓库有待过账的盘点单')
  const waiting = (table: string) =>
    firstRow<{ id: number }>(server, `select id from ${table} where not is_finished`).id
  await api.ok(StockServiceUrl, { action: 'DeleteCheck', checkId: waiting('stock_takes') })
  await api.ok(StockServiceUrl, { action: 'DeleteAllocation', allocationId: waiting('stock_transfers') })
  await app.submit('确定合并', '合并成功')
  await expect(app.top.locator('.picker-row strong')).toHaveText(['西溪门店仓', '二号仓'])
  await expect(app.top.locator('.picker-row').last()).toContainText('初始库存: ')
})

test('a template whose tree does not load is not switched to', async ({ app }) => {
  await app.signIn()
  const list = ['门窗', '窗帘'].map((product_template_name, index) => ({ id: index + 1, product_template_name }))
  const MultiCategoryList = [{ category_id: 7, category_name: '推拉门', sort_id: 1, is_delete: 0 }]
  const saved: string[] = []
  await app.browser.route(/(Category|CustomOrder)Service/, (route) => {
    const { action, product_template_id } = route.request().postDataJSON()
    if (action === 'SaveMultiCategory') saved.push(product_template_id)
    const ReturnValue = String(product_template_id !== '2')
    return route.fulfill({ json: { ReturnValue, ReturnMessage: '系统繁忙', list, MultiCategoryList } })
  })
  await app.open('erpGoodsClassify', { product_type: 'customproducttype' })
  await app.tap('门窗')
  await app.tap('窗帘')
  await app.says('系统繁忙')
  await app.submit('保存分类')
  expect(saved).toEqual(['1'])
})
