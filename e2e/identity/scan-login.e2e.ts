import { holdBeforeCamera } from '../support/camera.ts'
import { expect, runSql, test } from '../support/index.ts'

const CODE = 'pc?a=1&b=#100%'

test("a desktop's code is read from the camera and confirmed unchanged", async ({ app, page, server }) => {
  runSql(server, `insert into login_codes (code, expires_at) values (?, '2999-01-01 00:00:00')`, CODE)
  const hosts = new Set<string>()
  page.on('request', (request) => hosts.add(new URL(request.url()).origin))
  await app.signIn()

  // The scanner's decoder, a wasm file, is lost to a weak signal. The next scan fetches it again.
  await holdBeforeCamera(page, CODE)
  await page.route('**/*.wasm', (route) => route.abort())
  await app.tap('扫码登录')
  await expect(page.getByText('无法使用摄像头扫码')).toBeVisible()
  await page.unroute('**/*.wasm')
  await page.getByRole('button', { name: '关闭' }).click()
  expect(app.faults.splice(0).join()).toContain('wasm')

  await app.scanCode('扫码登录', CODE)
  await app.isOn('pcLogin')
  await app.submit('确认登录', '登录成功')
  await app.isOn('home')
  expect([...hosts]).toEqual([server.url])
})
