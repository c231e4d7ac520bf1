import type { Right } from '@/domain/permissions'

/** Whoever can fill in the goods form may keep what stands beside it. */
export const WRITES_GOODS: readonly Right[] = [
  ['stock_product_list', 'add'],
  ['stock_product_list', 'edit'],
]
