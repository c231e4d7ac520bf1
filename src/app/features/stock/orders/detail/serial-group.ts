import { cardGroup, type CardGroup } from '@/app/ui/detail/cards'
import type { OrderInfo } from '@/protocol/stock/orders'

/** The serial numbers that an order has moved. */
export function serialGroup({ product_sn_flow }: OrderInfo): CardGroup {
  return cardGroup('序列号流水', product_sn_flow, {
    title: ({ serial_number }) => serial_number,
    head: ['', () => '已退', { when: ({ is_refund }) => is_refund === '1', tone: 'danger' }],
    rows: [
      ['产品名称:', 'product_name', { placeholder: '--' }],
      ['录入时间:', 'add_time', { placeholder: '--' }],
    ],
    foot: [],
  })
}
