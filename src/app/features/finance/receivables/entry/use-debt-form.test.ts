import { expect, test, vi } from 'vitest'
import { inPage } from '@/app/ui/page/test-page'
import { useDebtForm } from './use-debt-form'

/** Gives the terms of a counterparty, by its id, once they are to come. */
const answers = new Map<number, (account_period: string) => void>()
const savedDueDates: unknown[] = []
/** The counterparty whose debt is saved without a reply. */
const LOST = 4

interface Request {
  action: string
  payee_id: number
  account_period: string
}

vi.mock('@/app/core/http', () => ({
  UNREADABLE: undefined,
  withinWrite: (_write: unknown, send: () => unknown) => send(),
  postHttp(_service: string, { action, payee_id, account_period: dueDate }: Request) {
    if (action === 'SaveReceivable') savedDueDates.push([payee_id, dueDate])
    return new Promise((resolve, reject) => {
      const succeed = (account_period?: string) => resolve({ ReturnValue: 'true', account_period })
      if (action === 'GetAccountPeriod') answers.set(payee_id, succeed)
      if (payee_id === LOST && action === 'SaveReceivable') reject(new Error('no reply'))
      if (action === 'SaveReceivable') succeed()
    })
  },
}))

test("a debt waits for its counterparty's terms, and never gets those of another", async () => {
  vi.useFakeTimers()
  const { form, values, dueDate, followTerms } = inPage(useDebtForm)
  function enter(id: number) {
    followTerms(id)
    const named = { id, name: `${id}` }
    Object.assign(values, { amount: '100', date: '2025-03-10', subject: named, counterparty: named })
  }
  async function come(id: number, date: string) {
    answers.get(id)?.(date)
    await vi.advanceTimersByTimeAsync(0)
  }

  enter(1)
  const early = form.submitAgain?.()
  await vi.advanceTimersByTimeAsync(5000)
  await early
  expect(savedDueDates).toEqual([])
  const patient = form.submitAgain?.()
  await come(1, '2025-04-09')
  await vi.advanceTimersByTimeAsync(500)
  await patient
  expect(savedDueDates.splice(0)).toEqual([[1, '2025-04-09']])

  enter(2)
  enter(3)
  await come(2, '2025-05-10')
  expect(dueDate.value).toBe('')
  await vi.advanceTimersByTimeAsync(15_000)
  await form.submitAgain?.()
  await come(3, '2025-06-10')
  expect(dueDate.value).toBe('')

  enter(1)
  dueDate.value = '2025-03-31'
  await come(1, '2025-04-09')
  await form.submitAgain?.()
  expect(savedDueDates).toEqual([
    [3, ''],
    [1, '2025-03-31'],
  ])

  // Its repeat must be the same, or it would be booked twice.
  enter(LOST)
  await vi.advanceTimersByTimeAsync(15_000)
  await form.submit()
  await come(LOST, '2025-04-09')
  expect(dueDate.value).toBe('')
})
