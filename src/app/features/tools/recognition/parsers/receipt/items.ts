import { amountValue, normalizeAmountText } from '../amounts'

export interface ReceiptItem {
  name: string
  price: string
  qty: string
}

/** The lines that match a pattern with the groups `name`, `price` and perhaps `qty` and `total`. */
export function readItems(texts: readonly string[], pattern: RegExp): ReceiptItem[] {
  return texts.flatMap((text) => {
    const { name = '', price = '', qty = '1', total } = pattern.exec(text)?.groups ?? {}
    return amountValue(price) > 0 ? [{ name: name.trim(), price: normalizeAmountText(total ?? price), qty }] : []
  })
}
