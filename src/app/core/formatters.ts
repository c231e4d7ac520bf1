/** Numbers as the current book wants them shown. */
import { computed } from 'vue'
import { storage } from '@/app/platform/storage'
import { groupThousands, m_formatDecimal, parseDecimal, type Money } from '@/domain/money'
import { toPrice } from '@/domain/quantity'
import { getGlobalUserSetting } from './session'

type Shown = string | number | null | undefined

/** The company's record may not have come, or be old. The user's settings hold the same, and each page waits for them. */
const settings = computed(() => ({ ...storage.get('erpSetInfo'), ...getGlobalUserSetting() }))

/** With thousands separators where the book has them switched on; otherwise unchanged. */
export function formatMoney(value: Shown): string {
  const text = String(value ?? '')
  const grouped = Number(settings.value.amount_thounsand_symbol) === 1
  return grouped && parseDecimal(text) ? groupThousands(text) : text
}

/** A reply's figure as it comes. What a reply leaves out is 0, while of one that has not come nothing is known. */
export function figureIn<Name extends string>(
  reply: Readonly<Partial<Record<Name, Shown>>> | undefined,
  name: Name | undefined,
  none = '0.00',
): string {
  return reply ? String((name && reply[name]) || none) : '--'
}

export function moneyWithSymbol({ amount, currency_symbol = '' }: { amount: Money; currency_symbol?: string }): string {
  return `${currency_symbol} ${formatMoney(amount)}`.trim()
}

const PLACE_SETTINGS = { price: 'product_decimal_point', quantity: 'product_quantity_decimal_point' } as const
const USUAL_PLACES = 2

export type GoodsFigure = keyof typeof PLACE_SETTINGS

export function placesFor(figure: GoodsFigure): number {
  return Number(settings.value[PLACE_SETTINGS[figure]]) || USUAL_PLACES
}

function formatGoodsFigure(figure: GoodsFigure, value: Shown): string {
  return String(m_formatDecimal(value ?? '', placesFor(figure), settings.value.product_decimal_point_type))
}

const formatProductPrice = (value: Shown) => formatGoodsFigure('price', value)
export const formatProductQty = (value: Shown) => formatGoodsFigure('quantity', value)

/**
 * A price, or a range of them, that stands alone. One that is charged, or stands beside a total made from it, is
 * shown in full instead.
 */
export function shownPrice(text: string): string {
  return text.replace(/\d+\.\d+/g, (price) => toPrice(formatProductPrice(price)))
}
