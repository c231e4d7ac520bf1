import type { Check } from '@/app/ui/operation/checks'
import { isPositive } from '@/domain/values'

/** How the pages under a sale's profit sheet check, tell and leave. */
export function saleForm(orderId: string | undefined) {
  const hasOrder: Check = [() => !isPositive(orderId), '订单ID不能为空']
  return {
    checks: [hasOrder],
    unloaded: '加载失败',
    changes: ['order'],
    mask: '保存中...',
    success: '保存成功',
    failure: '保存失败',
    show: { check: 'toast', refusal: 'toast' },
    leave: { after: 1500 },
  } as const
}
