/** A list's fields are named for its side, whichever way the goods go: a sales return's stock-in is `is_stock_out`. */
export const SIDE_FIELDS = {
  sales: {
    page: { is_outbound_page: 1 },
    flag: 'is_stock_out',
    done: 'stock_out_quantity',
    waiting: 'stock_unout_quantity',
  },
  purchase: {
    page: { is_inbound_page: 1 },
    flag: 'is_stock_in',
    done: 'stock_in_quantity',
    waiting: 'stock_unin_quantity',
  },
} as const
