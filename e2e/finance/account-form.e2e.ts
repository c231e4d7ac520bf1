import { FinanceServiceUrl } from '@/domain/services'
import { expect, test } from '../support/index.ts'

test('an account is edited only after it has loaded, and keeps what was not touched', async ({ app }) => {
  const api = await app.signIn()
  const stored = { paytype_name: '备用卡', bank: '招商银行', bank_account: '张三', account_name: '0622' }
  const { paytype_id } = await api.ok(FinanceServiceUrl, { action: 'SavePayType', ...stored })

  await app.browser.route('**/FinanceService.ashx', (route) =>
    route.request().postData()?.includes('GetPayTypeInfo')
      ? route.fulfill({ json: { ReturnValue: 'false', ReturnMessage: '系统繁忙' } })
      : route.fallback(),
  )
  await app.open('addPayType', { paytype_id })
  await app.fill('支付账户', '覆盖')
  await app.tap('保存')
  await app.says('数据尚未加载完成')

  await app.browser.unrouteAll()
  await app.tap('重新加载')
  await expect(app.top.getByLabel('户名')).toHaveValue('张三')
  await app.tap('隐藏')
  await app.tap('保存')
  await app.says('保存成功')
  await app.isOn('home')

  const { PayTypeInfo } = await api.ok(FinanceServiceUrl, { action: 'GetPayTypeInfo', id: paytype_id })
  expect(PayTypeInfo).toMatchObject({ ...stored, status: 2, sort_id: 99 })
})
