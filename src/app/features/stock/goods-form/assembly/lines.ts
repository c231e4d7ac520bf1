/** What goes into one unit of an assembly. */
import { decimal, toMoney } from '@/domain/money'
import type { ComponentRow } from '@/protocol/stock/goods'

export interface ComponentLine {
  product_id: number
  product_name: string
  goods_image: string
  spec_ids: string
  spec_name: string
  unit_id: number | ''
  unit: string
  sale_price: string
  purchase_price: string
  quantity: string
  remark: string
}

/** From a row of the goods picker, or from a stored component. */
export function lineOf(
  goods: Omit<ComponentRow, 'quantity' | 'amount' | 'remark'>,
  quantity: string,
  remark = '',
): ComponentLine {
  const { product_id, product_name, spec_ids, unit_id, unit, purchase_price } = goods
  return {
    product_id,
    product_name,
    goods_image: goods.product_img,
    spec_ids,
    spec_name: goods.spec_names,
    unit_id,
    unit,
    sale_price: goods.sale_price || '0.00',
    purchase_price,
    quantity,
    remark,
  }
}

export const lineKey = ({ product_id, spec_ids, unit }: ComponentLine) => `${product_id}_${spec_ids}_${unit}`
export const totalOf = ({ sale_price, quantity }: ComponentLine) =>
  toMoney(decimal(sale_price).times(decimal(quantity)))

/** Goods that are there already are skipped, and their count is added nowhere. */
export function addLines(lines: ComponentLine[], picked: readonly ComponentLine[]): void {
  for (const line of picked) if (!lines.some((other) => lineKey(other) === lineKey(line))) lines.push(line)
}
