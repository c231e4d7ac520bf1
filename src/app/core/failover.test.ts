import { beforeEach, expect, test, vi } from 'vitest'
import { createFailover } from './failover'

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
})

/** Runs one request whose attempts end in these statuses, and then in 502. */
function request(withFailover: ReturnType<typeof createFailover>, statuses: number[] = []) {
  const attempts: string[] = []
  const outcome = withFailover(async (root) => {
    attempts.push(`${root}@${Date.now() / 1000}`)
    return { status: statuses.shift() ?? 502, text: 'ok' }
  }).catch(() => 'rejected')
  return { attempts, outcome }
}

test('three attempts on each root, and the move to the backup lasts', async () => {
  const withFailover = createFailover({ baseUrl: 'A', backupUrl: 'B' })
  const failing = request(withFailover)
  await vi.runAllTimersAsync()
  expect(failing.attempts).toEqual(['A@0', 'A@1', 'A@3', 'B@4', 'B@5', 'B@7'])
  expect(await failing.outcome).toBe('rejected')
  expect(request(withFailover, [200]).attempts).toEqual(['B@7'])
})

test('without a backup the third failure rejects', async () => {
  const failing = request(createFailover({ baseUrl: 'A', backupUrl: '' }))
  await vi.runAllTimersAsync()
  expect([failing.attempts.length, await failing.outcome]).toEqual([3, 'rejected'])
})

test("another request's success clears the count, while the waits keep growing", async () => {
  const withFailover = createFailover({ baseUrl: 'A', backupUrl: 'B' })
  const slow = request(withFailover, [0, 0, 0, 0, 200])
  await vi.advanceTimersByTimeAsync(1500)
  request(withFailover, [200])
  await vi.runAllTimersAsync()
  expect(slow.attempts).toEqual(['A@0', 'A@1', 'A@3', 'A@7', 'A@12'])
  expect(await slow.outcome).toBe('ok')
})
