import type { PriceKind } from '@/domain/goods'
import { QUANTITY_PLACES } from '@/domain/quantity'

/** The two prices of a block, with their tax rates and the words for them. */
export const PRICES = {
  sale: {
    price: { field: 'sale_price', label: '销售价格', decimals: 'price' },
    rate: { field: 'sale_tax_rate', label: '销售税率', decimals: QUANTITY_PLACES, unit: '%' },
    inBlock: '产品售价',
    batchTitle: '批量设置销售价',
  },
  purchase: {
    price: { field: 'purchase_price', label: '采购价格', decimals: 'price' },
    rate: { field: 'purchase_tax_rate', label: '采购税率', decimals: QUANTITY_PLACES, unit: '%' },
    inBlock: '采购价格',
    batchTitle: '批量设置采购价',
  },
} as const satisfies Record<PriceKind, object>
