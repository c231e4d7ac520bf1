import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { postHttp } from '@/app/core/http'
import { inPage } from '@/app/ui/page/test-page'
import type { CategoryGroup } from '@/protocol/reports/profit'
import { useProfitReport } from './use-profit-report'

vi.mock('@/app/core/http')

const ACCEPTED = { ReturnValue: 'true', ReturnMessage: '' } as const
const GROUPS: CategoryGroup[] = [
  { id: 'income', type: 'income', name: '收入', child: [{ id: 12, name: '房租' }] },
  { id: 'other_inbound', type: 'other_inbound', name: '其它入库', child: [] },
]
const NO_GROUPS = { data: [] }

test('lost groups are asked for before the next figures, and those that come late change nothing', async () => {
  let comeLate = () => {}
  const late = new Promise<typeof ACCEPTED>((resolve) => (comeLate = () => resolve({ ...ACCEPTED, ...NO_GROUPS })))
  vi.mocked(postHttp)
    .mockRejectedValueOnce(new Error('lost'))
    .mockReturnValueOnce(late)
    .mockResolvedValueOnce({ ...ACCEPTED, data: GROUPS })
  const asked: unknown[] = []
  const { search, mode, figures } = inPage(() =>
    useProfitReport({
      report: 'profit',
      untickedAtFirst: ['other_inbound'],
      async load({ category_ids }) {
        asked.push(category_ids)
        return ACCEPTED
      },
    }),
  )
  await vi.waitFor(() => expect(asked).toEqual([undefined]))

  mode.value = 'accrual'
  await nextTick()
  mode.value = 'cash'
  await vi.waitFor(() => expect(asked).toEqual([undefined, 'income:12']))
  await new Promise((settled) => setTimeout(settled, 0, comeLate()))
  await figures.reload()
  expect(asked).toEqual([undefined, 'income:12', 'income:12'])
  expect(search.summary).toMatch(/、房租$/)
})
