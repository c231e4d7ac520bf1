import { FinanceServiceUrl } from '@/domain/services'
import { expect, test } from '../support/index.ts'

test('a transfer moves two accounts, and deleting it from the receiving end leaves its change record', async ({
  app,
}) => {
  const api = await app.signIn()
  for (const paytype_name of ['甲账户', '乙账户']) {
    await api.ok(FinanceServiceUrl, { action: 'SavePayType', paytype_name, sort_id: 0 })
  }
  const cardOf = (name: string) => app.top.locator('.list-card', { hasText: name })
  async function save(message: string) {
    await app.submit('保存', message)
  }

  await app.open('payTypeManage')
  await app.tap('甲账户')
  await app.tap('操作')
  await app.tap('加初始余额')
  await app.fill('增加余额:', '1000')
  await expect(app.top.getByLabel('操作后余额:')).toHaveText('1000.00')
  await save('保存成功')
  await app.isOn('payTypeFlowManage')
  await app.goBack()
  await expect(cardOf('甲账户')).toContainText('￥ 1000.00')

  await app.tap('添加')
  await app.tap('账户转账')
  await app.fill('转账金额:', '300')
  await app.tap('请选择转出账户')
  await app.tap('甲账户')
  await expect(app.text('甲账户余额:1000.00')).toBeVisible()
  await app.tap('请选择转入账户')
  await app.tap('乙账户')
  await app.tap('手续费')
  await app.fill('手续费金额', '2')
  await app.tap('保存')
  await app.says('转账日期不能为空')
  await app.tap('请选择转账日期')
  await app.tap('确定')
  await save('添加账单成功')
  await expect(cardOf('甲账户')).toContainText('￥ 700.00')
  await expect(cardOf('乙账户')).toContainText('￥ 298.00')

  await app.tap('乙账户')
  await app.tap('转入')
  await expect(app.text('( 手续费: 2.00 )')).toBeVisible()
  await app.tap('功能操作')
  await app.tap('删除')
  await app.answer()
  await app.says('删除账单成功')
  await app.skip()
  await app.tap('变更记录')
  await app.tap('-298.00')
  await app.says('删除账单不能查看详情')
  await app.goBack()
  await expect(cardOf('甲账户')).toContainText('￥ 1000.00')
})
