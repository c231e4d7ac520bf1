import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useCountdown } from './use-countdown'

test('a countdown makes up for a sleep, and waits for no clock that is set back', () => {
  vi.useFakeTimers()
  const scope = effectScope()
  const countdown = scope.run(() => useCountdown(60))
  countdown?.start()
  vi.advanceTimersByTime(10_000)
  expect(countdown?.left.value).toBe(50)
  vi.setSystemTime(Date.now() + 20_000)
  vi.advanceTimersByTime(1000)
  expect(countdown?.left.value).toBe(29)
  vi.setSystemTime(Date.now() - 3_600_000)
  vi.advanceTimersByTime(29_000)
  expect(countdown?.left.value).toBe(0)
  scope.stop()
})
