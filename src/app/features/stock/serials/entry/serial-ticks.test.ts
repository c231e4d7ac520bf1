import { expect, test, vi } from 'vitest'
import { serialTicks } from './serial-ticks'

test('the cap is told only when a serial number is left over', () => {
  const tell = vi.fn<(message: string) => void>()
  const ticks = serialTicks(3, tell, ['K9'])
  ticks.add(['K9', 'K1', 'K2'])
  expect(tell).not.toHaveBeenCalled()

  ticks.toggle('K1')
  ticks.add(['K2', 'K3', 'K4'])
  expect(ticks.codes).toEqual(['K9', 'K2', 'K3'])
  expect(tell.mock.calls).toEqual([['最多可以选择3个序列号']])
})

test('with a cap of one, a tick replaces whatever came before', () => {
  const ticks = serialTicks(1, vi.fn(), ['K1', 'K2'])
  ticks.toggle('K3')
  expect(ticks.codes).toEqual(['K3'])
})
