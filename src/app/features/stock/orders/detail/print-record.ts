/** What the receipt and the poster say of an order. The customer reads both, so the internal remark stays out. */
import { PRICE_MASK } from '@/app/core/price-mask'
import { decimal } from '@/domain/money'
import { ORDER_KIND, ORDER_MODE, ORDER_TYPES, orderTypeOf, type OrderSide } from '@/domain/orders'
import { quantityText, sumQuantities } from '@/domain/quantity'
import { isPositive } from '@/domain/values'
import type { OrderInfo } from '@/protocol/stock/orders'
import { unitPriceOf } from './unit-price'

interface Printing {
  side: OrderSide
  showsPrices: boolean
  company: { company_name?: string; tel?: string } | undefined
}

export function buildPrintOrderData(order: OrderInfo, { side, showsPrices, company }: Printing) {
  const isReturn = order.op_type === ORDER_KIND.Return
  const addsCarriage = order.order_mode !== ORDER_MODE.Typed && isPositive(order.carriage)
  const money = (amount: string) => (showsPrices ? decimal(amount).toFixed(2) : PRICE_MASK)
  return {
    title: ORDER_TYPES[orderTypeOf(side, order.op_type)].name,
    order_no: order.order_no,
    order_date: order.add_time,
    customer: order.payee_name,
    customer_name: order.customer_name,
    customer_mobile: order.customer_mobile,
    customer_address: order.delivery_area_name_arr.join('') + order.delivery_address,
    company_name: company?.company_name ?? '',
    company_mobile: company?.tel ?? '',
    remark: order.remark_print,
    total_qty: quantityText(sumQuantities(order.product_list.map(({ quantity }) => quantity))),
    total_qty_label: isReturn ? '退货数量' : '合计数量',
    carriage: addsCarriage ? money(order.carriage) : undefined,
    total_amount: money(order.total_amount),
    total_amount_label: isReturn ? '退款金额' : '合计金额',
    product_list: order.product_list.map((line) => ({
      product_name: line.spec_names ? `${line.product_name}/${line.spec_names}` : line.product_name,
      price_include_tax: showsPrices ? unitPriceOf(line, side) : PRICE_MASK,
      quantity: line.quantity,
      unit: line.unit,
      amount_include_tax: money(line.amount_include_tax),
    })),
  }
}
