import { beforeEach, expect, test, vi } from 'vitest'
import { showToast } from '@/app/platform/feedback'
import { navigateTo } from '@/app/platform/navigation'
import { goBillDetail } from './bill-router'

vi.mock('@/app/platform/feedback', () => ({ showToast: vi.fn() }))
vi.mock('@/app/platform/navigation', () => ({ navigateTo: vi.fn() }))
beforeEach(() => void vi.clearAllMocks())

test.each([
  [{ flow_type: '12' }, 'receivePayDetail', {}],
  [{ flow_type: 3, category_id: 5 }, 'preReceivePayDetail', { pre_category_type: '5' }],
  [{ flow_type: 4, category_id: '3' }, 'preReceivePayDetail', { pre_category_type: '3' }],
  [{ flow_type: 3, category_id: 6, category_name: '预收退款' }, 'preReceivePayUseDetail', { pre_category_type: '5' }],
  [{ flow_type: 3, category_id: 2, category_name: '偿还借款' }, 'preReceivePayUseDetail', { pre_category_type: '1' }],
  [{ flow_type: 4, category_id: 8, category_name: '押金消费' }, 'preReceivePayUseDetail', { pre_category_type: '3' }],
  [{ flow_type: 8, category_name: '取用备用金' }, 'pettyCashDetail', {}],
  [{ flow_type: 8 }, 'pettyCashUseDetail', {}],
  [{ flow_type: 14 }, 'badBillDetail', { flow_type: undefined }],
])('%j opens %s', (bill, page, query) => {
  goBillDetail({ id: 88, ...bill })
  expect(vi.mocked(navigateTo).mock.calls).toEqual([[page, { id: 88, flow_type: bill.flow_type, ...query }]])
})

test.each([
  [{ flow_type: 11, op_type: '3' }, ['删除账单不能查看详情']],
  [{ flow_type: 11 }, ['初始余额没有详情页']],
  [{ flow_type: 55 }, []],
])('%j opens nothing', (bill, toasts) => {
  goBillDetail({ id: 88, ...bill })
  expect(navigateTo).not.toHaveBeenCalled()
  expect(vi.mocked(showToast).mock.calls.flat()).toEqual(toasts)
})
