import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { NETWORK_FAILURE } from '@/app/core/replies'
import { showToast } from '@/app/platform/feedback'
import type { Reply } from '@/protocol/declare'
import { inPage } from '../page/test-page'
import { useFigures } from './use-figures'

vi.mock('@/app/platform/feedback')

test('a late reply is dropped, and a lost request is told unless it repeats the query on screen', async () => {
  const month = ref(1)
  const load = vi.fn<(fields: { month: number }) => Promise<Reply<{ month: number }>>>()
  const figures = inPage(() => useFigures({ fields: () => ({ month: month.value }), load, manual: true }))

  load.mockImplementation(async (fields) => ({ ReturnValue: 'true', ReturnMessage: '', ...fields }))
  const superseded = figures.reload()
  month.value = 2
  expect(await Promise.all([superseded, figures.reload()])).toEqual([undefined, true])

  load.mockRejectedValue(new Error('lost'))
  await figures.reload()
  expect(showToast).not.toHaveBeenCalled()
  month.value = 3
  await figures.reload()
  expect(showToast).toHaveBeenCalledExactlyOnceWith(NETWORK_FAILURE)
  expect(figures).toMatchObject({ loading: false, reply: { month: 2 } })
})
