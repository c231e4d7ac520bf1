import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { NETWORK_FAILURE } from '@/app/core/replies'
import { showToast } from '@/app/platform/feedback'
import type { Reply } from '@/protocol/declare'
import { inPage } from '../page/test-page'
import { useFigures } from './use-figures'

vi.mock('@/app/platform/feedback')
vi.useFakeTimers()

test('a late reply is dropped, and figures that answer an older query say so', async () => {
  const month = ref(1)
  const load = vi.fn<(fields: { month: number }) => Promise<Reply<{ month: number }>>>()
  const figures = inPage(() => useFigures({ fields: () => ({ month: month.value }), load, manual: true }))

  load.mockImplementation(async (fields) => ({ ReturnValue: 'true', ReturnMessage: '', ...fields }))
  const superseded = figures.reload()
  month.value = 2
  await Promise.all([superseded, figures.reload()])

  load.mockRejectedValue(new Error('lost'))
  await figures.reload()
  expect(showToast).not.toHaveBeenCalled()
  expect(figures).toMatchObject({ loading: false, failed: true, reply: { month: 2 } })

  load.mockReturnValue(new Promise(() => {}))
  month.value = 3
  void figures.reload()
  expect(figures).toMatchObject({ failed: false, outdated: true })
  month.value = 2
  void figures.reload()
  expect(figures.outdated).toBe(false)

  load.mockRejectedValue(new Error('lost'))
  month.value = 3
  const lost = figures.reload()
  expect(figures.outdated).toBe(false)
  vi.advanceTimersByTime(2000)
  expect(figures.outdated).toBe(true)
  await lost
  expect(showToast).toHaveBeenCalledExactlyOnceWith(NETWORK_FAILURE)
  expect(figures).toMatchObject({ failed: true, outdated: false, reply: { month: 2 } })
})
