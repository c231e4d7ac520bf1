import { decimal, toMoney } from '@/domain/money'
import { quantityText } from '@/domain/quantity'
import type { TransferLineInfo } from '@/protocol/stock/transfers'
import { postedLine, type FormLine } from '../lines'

export type TransferLine = FormLine & Pick<TransferLineInfo, 'quantity' | 'stock_count' | 'purchase_price'>

export function postedTransferLine(line: TransferLine) {
  const purchase_price = line.purchase_price || '0'
  const amount = toMoney(decimal(line.quantity).times(purchase_price))
  return { ...postedLine(line), purchase_price, quantity: quantityText(line.quantity), amount }
}
