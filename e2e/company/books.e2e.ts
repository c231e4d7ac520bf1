import { codeInOutbox } from '@/server/testing/sms'
import type { App } from '../support/app.ts'
import { expect, holdBack, test } from '../support/index.ts'

async function operate(app: App, book: string, operation: string) {
  await app.settle()
  await app.top.locator('.picker-row', { hasText: book }).click()
  await app.answer(operation)
}

async function submitCode(app: App, dataFolder: string, phone: string) {
  await app.isOn('clearSomeBookData')
  await app.tap('获取验证码')
  await app.fill('请输入验证码', codeInOutbox(dataFolder, phone))
  await app.tap('提交')
}

test('a book is added, filled by copying, entered and deleted', async ({ app, server }) => {
  const { user } = await app.signIn('owner')
  await app.tap('默认账套')
  await app.isOn('bookManage')
  await app.tap('添加')
  await app.isOn('addBook')
  await app.fill('账套名称', '西湖店')
  await app.submit('保存')
  await app.isOn('bookManage')

  await operate(app, '默认账套', '复制账套数据')
  await app.isOn('copyBookManage')
  for (const choice of ['西湖店', '往来单位', '开始同步']) await app.tap(choice)
  await expect(app.text(/西湖店：新增往来单位[1-9]/)).toBeVisible()
  await expect(app.text('复制成功!')).toBeVisible()
  await app.answer()
  await app.browser.route('**/UserService.ashx', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), is_unfinished: 1 } })
  })
  await app.tap('开始同步')
  await expect(app.text('已复制一部分')).toBeVisible()
  await app.browser.unroute('**/UserService.ashx')
  await app.answer()
  await app.goBack()
  await app.isOn('bookManage')

  await operate(app, '西湖店', '切换该账套')
  await app.says('切换成功')
  await app.skip()
  await app.isOn('home')
  await app.tap('西湖店')
  await app.isOn('bookManage')
  await operate(app, '西湖店', '删除该账套')
  await app.says('不能删除当前选中账本')

  await operate(app, '滨江分店', '删除该账套')
  await app.browser.clock.runFor(10_000)
  await expect(app.text(/倒计时: 0 秒/)).toBeVisible()
  await app.answer()
  await submitCode(app, server.dataFolder, user.UserName)
  await app.says('删除账本成功')
  await app.skip()
  await app.isOn('bookManage')
  await expect(app.top.locator('.picker-row')).toHaveText([/默认账套/, /西湖店/])
})

test('clearing the current book empties the home tab, and another company can be entered', async ({ app, server }) => {
  const { user } = await app.signIn('owner')
  await app.open('bookManage')
  await operate(app, '默认账套', '清除账套数据')
  await app.isOn('clearModuleBookManage')
  await app.tap('下一步')
  await submitCode(app, server.dataFolder, user.UserName)
  await app.says('清除数据成功')
  await app.skip()
  await app.isOn('bookManage')
  await app.goBack()
  await app.isOn('home')
  await expect(app.top).toContainText('0.00')
  await expect(app.top).not.toContainText(/[1-9]\d*\.\d\d/)

  await app.open('bookManage')
  await app.tap('切换公司')
  await app.isOn('companyManage')
  await app.tap('苏州远帆贸易有限公司')
  await app.submit('进入公司', '切换成功')
  await app.isOn('home')
  await app.open('myRole')
  await expect(app.text('会计')).toBeVisible()
})

test('whoever leaves while the switch to another book hangs stays in the first', async ({ app, page }) => {
  await app.signIn()
  await app.tap('默认账套')
  await app.isOn('bookManage')
  await app.tap(app.top.locator('.picker-row', { hasText: '滨江分店' }))
  const { held } = await holdBack(page, '**/UserService.ashx')
  // Not through `app`, which would wait for the reply.
  await page.getByText('切换该账套').click()
  const request = await held
  await page.goBack()
  await request.continue()
  await app.isOn('home')
  await expect(app.text('默认账套')).toBeVisible()
})
