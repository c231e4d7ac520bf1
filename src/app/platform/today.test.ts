import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useToday } from './today'

test('the day changes at midnight, or when a phone that slept is woken, and a hidden page keeps no timer', () => {
  vi.useFakeTimers({ now: new Date(2026, 1, 28, 22) })
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(false)
  function turn(isHidden: boolean) {
    hidden.mockReturnValue(isHidden)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  const scope = effectScope()
  const today = scope.run(useToday)

  vi.advanceTimersByTime(2 * 3_600_000 - 1)
  expect(today?.value).toBe('2026-02-28')
  vi.advanceTimersByTime(1)
  expect([today?.value, vi.getTimerCount()]).toEqual(['2026-03-01', 1])

  turn(true)
  expect(vi.getTimerCount()).toBe(0)
  vi.setSystemTime(new Date(2026, 2, 4, 7))
  turn(false)
  expect([today?.value, vi.getTimerCount()]).toEqual(['2026-03-04', 1])

  scope.stop()
  turn(false)
  expect(vi.getTimerCount()).toBe(0)
})
