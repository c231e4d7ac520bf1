import { encode } from 'uqr'
import { expect, runSql, test } from '../support/index.ts'

const CODE = 'pc?a=1&b=#100%'

/** Stands a canvas that shows the code in for the camera. Runs in the browser. */
function filmCode(modules: boolean[][]) {
  const side = 8
  navigator.mediaDevices.getUserMedia = async () => {
    const canvas = Object.assign(document.createElement('canvas'), {
      width: modules.length * side,
      height: modules.length * side,
    })
    const stream = canvas.captureStream()
    const pen = canvas.getContext('2d')
    if (!pen) return stream
    modules.forEach((row, y) =>
      row.forEach((isDark, x) => {
        pen.fillStyle = isDark ? 'black' : 'white'
        pen.fillRect(x * side, y * side, side, side)
      }),
    )
    return stream
  }
}

test("a desktop's code is read from the camera and confirmed unchanged", async ({ app, page, server }) => {
  runSql(server, `insert into login_codes (code, expires_at) values (?, '2999-01-01 00:00:00')`, CODE)
  await page.context().grantPermissions(['camera'])
  await page.addInitScript(filmCode, encode(CODE, { border: 4 }).data)
  const hosts = new Set<string>()
  page.on('request', (request) => hosts.add(new URL(request.url()).origin))
  await app.signIn()

  await app.tap('扫码登录')
  await app.isOn('pcLogin')
  await app.submit('确认登录', '登录成功')
  await app.isOn('home')
  expect([...hosts]).toEqual([server.url])
})
