import { expect, test } from 'vitest'
import { inTransaction } from '@/server/db/connection'
import { useTestServer } from '@/server/testing'
import { saveBookSettings } from '../settings'
import { nextNumber } from '.'

const server = useTestServer()

test('each book, series and date part counts by itself', async () => {
  const [{ book }, other] = [await server.register(), await server.register()]

  expect([
    nextNumber(book, 'finance', '2021-08-30'),
    nextNumber(book, 'finance', '2021-08-31'),
    nextNumber(book, 'finance', '2021-08-30'),
    nextNumber(book, 'order', '2021-08-30'),
    nextNumber(other.book, 'finance', '2021-08-30'),
  ]).toEqual(['2108300001', '2108310001', '2108300002', '2108300001', '2108300001'])
})

test('a number follows the rule of its series and grows past its width', async () => {
  const { book } = await server.register()
  saveBookSettings(book, {
    finance_voucher_rule: 2,
    finance_voucher_year_length: 4,
    finance_voucher_id_length: 3,
    order_voucher_rule: 13,
  })
  const numbers = inTransaction(server.db, () =>
    Array.from({ length: 1000 }, () => nextNumber(book, 'finance', '2025-03-09')),
  )

  expect([numbers[0], numbers[999]]).toEqual(['202503001', '2025031000'])
  expect(nextNumber(book, 'order', '2025-03-09')).toBe('250001')
})
