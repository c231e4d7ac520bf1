import { expect, test, vi } from 'vitest'
import { renderDrawing } from '@/app/platform/device/drawing'
import { makePoster } from './make-poster'

vi.mock('@/app/platform/device/drawing', () => ({ renderDrawing: vi.fn() }))

test('a poster is sharp, but never larger than an iPhone can export', async () => {
  async function canvasOf(lines: number) {
    const product_list = Array.from({ length: lines }, () => ({ product_name: '茶', num: 1 }))
    await makePoster({ kind: 'order', data: { product_list } })
    const [{ width, height }, scale] = vi.mocked(renderDrawing).mock.lastCall ?? expect.fail()
    return { width: Math.floor(width * scale), pixels: Math.floor(width * scale) * Math.floor(height * scale) }
  }
  expect(await canvasOf(3)).toEqual({ width: 1200, pixels: 1200 * 1800 })
  const { pixels } = await canvasOf(500)
  expect(pixels).toBeLessThanOrEqual(16_777_216)
  expect(pixels).toBeGreaterThan(16_700_000)
})
