import { connectPrinter, expect, switchOnPrinter, test } from '../support/index.ts'

test.beforeEach(({ app }) => app.signIn())

test('a chosen printer connects again after a reload, until it is disconnected', async ({ app }) => {
  const printer = await switchOnPrinter(app, { chooserIsCancelled: true })
  await app.open('erpPrintManage')
  await app.tap('请选择打印机')
  await expect(app.text('暂无蓝牙设备')).toBeVisible()
  await app.tap('关闭')

  await printer.behave({ chooserIsCancelled: false, isStalled: true })
  await app.tap('请选择打印机')
  await app.tap('模拟打印机')
  await expect(app.text('连接中...')).toBeVisible()
  await printer.behave({ isStalled: false })
  await app.says('打印机已连接')

  await app.browser.reload()
  await app.says('打印机已连接')
  await app.tap('断开连接')
  await app.says('已断开连接')

  await app.browser.reload()
  await expect(app.text('请选择打印机')).toBeVisible()
  await app.skip()
  expect(await printer.attempts()).toBe(0)
})

test('without Bluetooth a template can still be checked, previewed and saved', async ({ app }) => {
  await app.browser.evaluate(() => Object.defineProperty(navigator, 'bluetooth', { value: undefined }) && undefined)
  await app.open('erpPrintManage')
  await app.tap('请选择打印机')
  await app.says('当前浏览器不支持蓝牙')

  await app.tap('资产编号打印模板')
  await app.tap('资产名称（必选）')
  await app.says('资产名称和编号为必选项')
  await app.fill('请输入标签高度', '0')
  await app.submit('保存模版', '请输入标签高度')
  await app.fill('请输入标签高度', '25')
  await app.tap('使用人')
  await app.submit('打印测试', '打印失败：打印机未连接')
  await app.submit('保存模版')

  await app.browser.reload()
  await expect(app.top.getByPlaceholder('请输入标签高度')).toHaveValue('25')
  await app.tap('预览模版')
  await expect(app.shown('figure p')).toHaveText([/^名称/, /^编号/, /^部门/, /^公司/])
})

test('test labels are printed from the unsaved templates', async ({ app }) => {
  const printer = await connectPrinter(app)
  await app.tap('条码标签打印模板')
  await app.fill('请输入标签宽度', '50')
  await app.submit('打印测试', '打印测试完成')
  expect(await printer.labels()).toEqual([
    expect.arrayContaining([
      'SIZE 50 mm,30 mm',
      'TEXT 169,15,"TSS16.BF2",0,1,1,"测试商品"',
      'TEXT 136,35,"TSS16.BF2",0,1,1,"规格A ￥99.00 件"',
      'BARCODE 20,55,"128",120,0,0,4,8,"1234567890"',
      'TEXT 160,177,"TSS16.BF2",0,1,1,"1234567890"',
    ]),
  ])

  await app.open('erpPrintTemplateAssetLabelEditor')
  await app.fill('请输入标签宽度', '50')
  await app.submit('打印测试', '打印测试完成')
  expect(await printer.labels()).toEqual([
    expect.arrayContaining(['BAR 12,12,360,2', 'QRCODE 266,91,M,4,A,0,"ZC20260831001"']),
  ])
})

test('a test receipt follows its template, and a lost link ends the job', async ({ app }) => {
  const printer = await connectPrinter(app)
  await app.tap('订单打印模版')
  await app.fill('请输入纸张宽度', '76')
  await app.tap('客户电话')
  await app.submit('打印测试', '打印测试完成')
  const [receipt = []] = await printer.receipts()
  const lines = receipt.map(({ text }) => text.trim())
  expect(receipt[0]).toEqual({ text: '  销售单', centred: true, large: false, bold: false })
  expect(lines).toContain('-'.repeat(40))
  expect(lines).toContain('特级有机东北大米5 128.50  10袋   1285.00')
  expect(lines.join()).not.toContain('客户电话')

  await printer.behave({ dropsAtWrite: 2 })
  await app.submit('打印测试', '打印失败：数据发送失败')
  expect(await printer.takeBytes()).toHaveLength(200)
  await app.goBack()
  await expect(app.text('请选择打印机')).toBeVisible()
})
