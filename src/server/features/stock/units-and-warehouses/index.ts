import { defineHook } from '@/server/engines/hooks'
import type { GoodsBook } from '@/server/engines/catalogue'

/** Gives the refusal while an unfinished document, of any book, keeps a warehouse from being merged away. */
export const warehouseHolds = defineHook<(goods: GoodsBook, warehouseId: number) => string | undefined>()
