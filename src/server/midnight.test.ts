/** The other tests run at midday. These cross midnight at the end of a month, on a host that keeps another time. */
import { beforeAll, expect, test, vi } from 'vitest'
import { FinanceServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'

const server = useTestServer()

beforeAll(() => {
  vi.stubEnv('TZ', server.config.TZ)
  vi.useFakeTimers({ toFake: ['Date'] })
  return () => {
    vi.useRealTimers()
    vi.unstubAllEnvs()
  }
})

test('the day, the month and what is overdue turn at midnight in China', async () => {
  vi.setSystemTime('2026-03-31T15:59:30Z')
  const books = await openBooks(server)
  const monthOf = async () =>
    (await books.owner.ok(FinanceServiceUrl, { action: 'GetFinanceStatisticSummary' })).StatisticSummary
  const enteredOn = async (day: string) =>
    (await books.list({ start_time1: day, end_time1: day })).list.map(({ id }) => id)
  const day = { date: '2026-03-31', account_period: '2026-03-31' }
  const sale = { action: 'SaveReceivable', amount: 80, payee_id: books.customer, ...day } as const
  const { bill_id: debt } = await books.owner.ok(FinanceServiceUrl, {
    ...sale,
    category_id: books.subject('销售收入'),
  })
  const before = await books.earn({ amount: 100, date: '2026-03-31' })

  expect((await books.info(before)).add_time).toBe('2026-03-31 23:59:30')
  expect(await monthOf()).toMatchObject({ month_income_amount: '100.00' })
  expect((await books.info(debt)).account_period_overdue).toBe(0)

  vi.setSystemTime('2026-03-31T16:00:30Z')
  const after = await books.earn({ amount: 7, date: '2026-04-01' })

  expect((await books.info(after)).add_time).toBe('2026-04-01 00:00:30')
  expect(await enteredOn('2026-04-01')).toEqual([after])
  expect(await enteredOn('2026-03-31')).not.toContain(after)
  expect(await monthOf()).toMatchObject({ month_income_amount: '7.00' })
  expect((await books.info(debt)).account_period_overdue).toBe(1)
})
