/** Numbers as the current book wants them shown. */
import { storage } from '@/app/platform/storage'
import { groupThousands, m_formatDecimal, parseDecimal } from '@/domain/money'

type Shown = string | number | null | undefined

/** With thousands separators where the book has them switched on; otherwise unchanged. */
export function formatMoney(value: Shown): string {
  const text = String(value ?? '')
  const grouped = Number(storage.get('erpSetInfo')?.amount_thounsand_symbol) === 1
  return grouped && parseDecimal(text) ? groupThousands(text) : text
}

export function formatProductPrice(value: Shown): string {
  const settings = storage.get('erpSetInfo')
  return String(m_formatDecimal(value ?? '', settings?.product_decimal_point, settings?.product_decimal_point_type))
}

export function formatProductQty(value: Shown): string {
  const settings = storage.get('erpSetInfo')
  const places = settings?.product_quantity_decimal_point
  return String(m_formatDecimal(value ?? '', places, settings?.product_decimal_point_type))
}
