import { getGlobalUserSetting } from '@/app/core/session'
import { useGoodsLines } from '@/app/features/stock/goods-lines'
import type { Check } from '@/app/ui/operation/checks'
import type { OrderInfo, OrderLineInfo } from '@/protocol/stock/orders'
import type { OrderDraft } from '../use-order-draft'
import { lineRecord, newLine, storedLine, type OrderLine } from './order-line'
import { PRICINGS, type EnteredType, type Pricing } from './pricings'

/** The lines of an order whose goods are picked or scanned. */
export function useOrderLines(type: EnteredType, order: OrderDraft) {
  const pricing: Pricing = PRICINGS[type]
  const { prices, priceOf, taxRateOf } = pricing
  const isTrade = taxRateOf !== undefined

  const goods = useGoodsLines<OrderLine>({
    query: () => ({ order_type: prices, payee_id: order.head.counterparty?.id }),
    checks: isTrade ? [order.counterpartyFirst] : [],
    scanChecks: [order.counterpartyFirst],
    lineOf(row, quantity) {
      const isScannedSale = type === 'sale' && quantity === undefined
      const tax_rate = isScannedSale ? row.sale_tax_rate : (taxRateOf?.(row) ?? '')
      return newLine(row, { price: priceOf(row), num: quantity ?? '1', tax_rate, stock_count: row.stock_count })
    },
    repeats: () => (Number(getGlobalUserSetting()?.select_product_repeat) === 1 ? 'append' : 'replace'),
    rescanOpens: isTrade ? 'last' : 'first',
  })

  function lineAfter(line: OrderLineInfo): OrderLine {
    const tax_rate = type === 'sale' ? line.sale_tax_rate || line.tax_rate : (taxRateOf?.(line) ?? '')
    return newLine(line, { price: priceOf(line), num: line.quantity, tax_rate, remark: line.remark })
  }

  /** A copied line may name its unit by a name that has changed since. */
  const recordOf = (line: OrderLine) => ({
    ...lineRecord(line, { prices, isEdit: order.id > 0 }),
    unit_id: line.unit_id,
  })

  return {
    goods,
    pricing,
    check: [() => goods.lines.value.length === 0, '请选择产品'] satisfies Check,
    fill({ product_list }: OrderInfo) {
      goods.lines.value = product_list.map((line) => storedLine(line, priceOf(line)))
    },
    /** The same goods as on an order of the other side, at this side's prices. */
    fillAfter({ product_list }: OrderInfo) {
      goods.lines.value = product_list.map(lineAfter)
    },
    fields: () => ({ product_data: JSON.stringify(goods.lines.value.map(recordOf)) }),
  }
}

export type OrderLineList = ReturnType<typeof useOrderLines>
