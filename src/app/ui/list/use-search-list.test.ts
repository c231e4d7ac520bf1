import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Reply } from '@/protocol/declare'
import { always } from './filter'
import { amountRange, auditStatus, billDates, keyword } from './filters'
import { LABELLED_SEARCH, type SearchOptions } from './use-search'
import { useSearchList } from './use-search-list'

vi.mock('@/app/platform/feedback')
vi.mock(import('vue'), async (original) => ({
  ...(await original()),
  onBeforeMount: () => {},
  inject: () => undefined,
}))

type Answer = Reply<{ list: string[] }>

const accept = (...list: string[]): Answer => ({ ReturnValue: 'true', ReturnMessage: '', list })

type Options = SearchOptions & { liveKeyword?: boolean; keep?: (row: string) => boolean }

function createList({ liveKeyword = false, ...options }: Options = {}) {
  const requests: { fields: object; answer(reply: Answer): Promise<void> }[] = []
  const [word, status, dates, amounts] = [keyword(), auditStatus('status'), billDates(), amountRange()]
  const list = effectScope().run(() =>
    useSearchList({
      filters: [liveKeyword ? always(word) : word, status, dates, amounts],
      ...options,
      pageSize: 2,
      load: (fields) =>
        new Promise<Answer>((resolve) => {
          requests.push({ fields, answer: (reply) => new Promise((settled) => setTimeout(settled, 0, resolve(reply))) })
        }),
      rows: (reply) => reply.list,
    }),
  )
  if (!list) throw new Error('no list')
  return { list, requests, word, status, dates, amounts }
}

test('the reply to an older search is dropped', async () => {
  const { list, requests } = createList()
  void list.reload()
  void list.reload()
  await requests[1]?.answer(accept('new'))
  await requests[0]?.answer(accept('old', 'older'))
  expect([list.rows, list.finished]).toEqual([['new'], true])
})

test('later pages keep the criteria of the first, and a failed one can be tried again', async () => {
  const { list, requests, word, status } = createList()
  word.value.value = '房租'
  status.value.value = 0
  list.search.commit()
  await requests[0]?.answer(accept('a', 'b'))
  word.value.value = '水电'
  void list.loadMore()
  await requests[1]?.answer({ ReturnValue: 'false', ReturnMessage: '系统繁忙' })
  expect([list.rows, list.phase]).toEqual([['a', 'b'], 'failed'])
  void list.loadMore()
  await requests[2]?.answer(accept('c'))
  expect(requests[2]?.fields).toEqual({ keyword: '房租', status: 0, pageIndex: 2, pageSize: 2 })
  expect([list.rows, list.search.summary]).toEqual([['a', 'b', 'c'], '房租,无需审核'])
})

test('only a filter marked "always" is sent before a search is made, and half a date range stops the search', () => {
  const { list, requests, word, dates } = createList({ liveKeyword: true })
  word.value.value = '房租'
  dates.value.value = { start: '2026-01-01', end: '' }
  list.search.commit()
  expect(requests).toEqual([])
  dates.value.value = { start: '2026-01-01', end: '2026-01-31' }
  void list.reload()
  expect(requests[0]?.fields).toEqual({ keyword: '房租', pageIndex: 1, pageSize: 2 })
})

test('a labelled search names its criteria, is lifted without a reload, and stands even when empty', () => {
  const { list, requests, word, dates, amounts } = createList(LABELLED_SEARCH)
  word.value.value = '房租'
  dates.value.value = { start: '2026-01-01', end: '2026-01-31' }
  amounts.value.value = { start: '100', end: '' }
  list.search.commit()
  expect(list.search.summary).toBe('关键词:房租  账单日期:2026-01-01~2026-01-31  金额:100~∞')
  list.search.reset()
  expect([list.search.inForce, requests.length]).toEqual([false, 1])
  list.search.commit()
  expect([list.search.inForce, list.search.summary]).toEqual([true, '暂无搜索内容'])
  expect(requests[1]?.fields).toEqual({ pageIndex: 1, pageSize: 2 })
})

test('a list can send its drawer unconfirmed, and filter its rows without ending early', async () => {
  const { list, requests, word } = createList({ sendsUnconfirmed: true, keep: (row) => row !== 'a' })
  word.value.value = '房租'
  void list.reload()
  await requests[0]?.answer(accept('a', 'b'))
  expect(requests[0]?.fields).toMatchObject({ keyword: '房租' })
  expect([list.rows, list.finished, list.search.inForce]).toEqual([['b'], false, false])
})
