/** A camera for the tests: it films a QR code, which the app's own decoder then has to read. */
import type { Page } from '@playwright/test'
import { encode } from 'uqr'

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

/** From now on, until the app is reloaded, the camera is allowed and sees this text. */
export async function holdBeforeCamera(page: Page, text: string): Promise<void> {
  await page.context().grantPermissions(['camera'])
  await page.evaluate(filmCode, encode(text, { border: 4 }).data)
}
