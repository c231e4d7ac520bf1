import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { postHttp } from '@/app/core/http'
import { inPage } from '@/app/ui/page/test-page'
import { RANKINGS } from './rankings'

vi.mock('@/app/core/http')
vi.useFakeTimers()

test('figures are not old while only their order is asked for anew', async () => {
  vi.mocked(postHttp).mockResolvedValueOnce({ ReturnValue: 'true', ReturnMessage: '' })
  vi.mocked(postHttp).mockReturnValue(new Promise(() => {}))
  const { chartSort, figures } = inPage(RANKINGS.customers)
  await vi.waitFor(() => expect(figures.loading).toBe(false))

  chartSort.value = 'profit'
  await nextTick()
  vi.advanceTimersByTime(2000)
  expect(postHttp).toHaveBeenLastCalledWith(expect.anything(), expect.objectContaining({ sort_field: 'profit' }))
  expect(figures).toMatchObject({ loading: true, outdated: false })
})
