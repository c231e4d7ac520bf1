import { expect, test } from 'vitest'
import { instalmentDates } from '@/domain/dates'
import { MAX_INSTALMENTS } from '@/domain/instalments'
import { FinanceServiceUrl } from '@/domain/services'
import { sealBefore } from '@/server/engines/seals'
import { useTestServer } from '@/server/testing'
import { openBooks, type Books } from '@/server/testing/books'

const server = useTestServer()

function split(books: Books, amount: number, periods: [date: string, amount: number][]) {
  return {
    action: 'SaveDivideIncome',
    amount,
    category_id: books.subject('销售收入'),
    paytype_id: books.cash,
    divide_list: JSON.stringify(periods.map(([date, share]) => ({ date, amount: share, remark: `分摊${date}` }))),
  } as const
}

test('each period becomes a bill, and a unique field counts them as one', async () => {
  const books = await openBooks(server)
  const field = { field_title: '合同', control_type: 'single-text', is_unique: 1, show_in_income: 1 } as const
  const { field_id } = await books.owner.ok(FinanceServiceUrl, { action: 'SaveAttribute', ...field })
  const request = {
    ...split(books, 100, [
      ['2025-01-31', 120],
      ['2025-02-28', -20],
    ]),
    [`attr_${field_id}`]: 'HT-1',
    payee_id: books.customer,
  }
  const { bill_ids } = await books.owner.ok(FinanceServiceUrl, request)

  const shared = { payee_name: '甲公司', attribute_list: [{ field_value: 'HT-1' }] }
  expect(await Promise.all(bill_ids.map((id) => books.info(id)))).toMatchObject([
    { ...shared, date: '2025-01-31', amount: '120.00', remark: '分摊2025-01-31' },
    { ...shared, date: '2025-02-28', amount: '-20.00', remark: '分摊2025-02-28' },
  ])
  expect(await books.owner.refused(FinanceServiceUrl, request)).toContain('不能重复')
  expect(books.balanceOf(books.cash)).toBe('100.00')
})

test('a series is saved wholly or not at all, up to the longest', async () => {
  const books = await openBooks(server)
  sealBefore(books.owner.caller, '2025-01-01', '')
  const weekly = (count: number) =>
    split(
      books,
      count,
      instalmentDates('2025-03-01', count, 'week').map((date) => [date, 1]),
    )
  const cases = [
    [{ ...weekly(MAX_INSTALMENTS), attach_filepath: 'a,b,c,d' }, '分摊1000期时，附件不能超过3个'],
    [split(books, 100, [['2025-03-01', 99.99]]), '分摊总额不相等'],
    [
      split(books, 100, [
        ['2025-03-01', 100],
        ['2025-04-01', 0],
      ]),
      '第2期金额为0',
    ],
    [
      split(books, 100, [
        ['2025-03-01', 50],
        ['2024-12-01', 50],
      ]),
      '封账',
    ],
    [weekly(MAX_INSTALMENTS + 1), '分摊期数不能大于1000'],
  ] as const
  for (const [request, message] of cases)
    expect(await books.owner.refused(FinanceServiceUrl, request)).toContain(message)

  await books.owner.ok(FinanceServiceUrl, weekly(MAX_INSTALMENTS))
  expect(await books.totals({ flow_type: 1 })).toMatchObject({ RecordCount: 1000, TotalAmount: '1000.00' })
})
