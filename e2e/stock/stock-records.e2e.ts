/*
 * Checks that the warning tabs keep their counts when a reload fails.
 */
import { expect, test } from '../support/index.ts'

test('the warnings stay counted when one of their two lists fails', async ({ app }) => {
  await app.signIn()
  await app.open('erpGoodsWarn')
  await app.tap('搜索')
  await app.fill('请输入产品名称/编号', '香榧')
  await app.tap('搜索')
  // Set before the search is cleared, so the reload that follows is refused.
  await app.browser.route('**/StockService.ashx', (route) => route.fulfill({ json: { ReturnValue: 'false' } }))
  await app.tap('清除搜索')
  await expect(app.text('重新加载')).toBeVisible()
  await expect(app.top.getByRole('tab')).toHaveText(['最高库存预警(0)', '最低库存预警(1)'])
})
