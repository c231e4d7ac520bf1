import { expect, test, vi } from 'vitest'
import { navigateTo } from '@/app/platform/navigation'
import { M_FLOW_TYPE } from '@/domain/codes'
import { openDocument } from './open-document'

vi.mock('@/app/platform/navigation', () => ({ navigateTo: vi.fn() }))
vi.mock('@/app/features/stock/orders', () => ({ openOrder: vi.fn() }))

test('an approver can open every kind of bill that there is', () => {
  const closed = Object.values(M_FLOW_TYPE).filter((flow_type) => {
    vi.clearAllMocks()
    openDocument({ flow_type, target_id: 7, category_name: '' })
    return vi.mocked(navigateTo).mock.calls.length === 0
  })
  // No bill is of this kind: a loan is an advance.
  expect(closed).toEqual([M_FLOW_TYPE.Loan])
})
