/** The prices and the barcode of one spec in one unit. No price of a block is derived from another's. */
import { bitText } from '@/domain/bit'
import { PRESET_NUMBERS, type UnitSuffix } from '@/domain/goods'
import { recordOf } from '@/domain/records'
import type { UnitBlocks } from '@/protocol/stock/goods'

const PRICE_FIELDS = ['sale_price', 'sale_tax_rate', 'purchase_price', 'purchase_tax_rate'] as const
export const PRESET_FIELDS = PRESET_NUMBERS.map((number) => `preset_price${number}` as const)
const TEXT_FIELDS = ['bar_code', ...PRICE_FIELDS, ...PRESET_FIELDS] as const

export type PriceField = (typeof PRICE_FIELDS)[number]
export type PresetField = (typeof PRESET_FIELDS)[number]
export type UnitBlock = Record<(typeof TEXT_FIELDS)[number], string> & { is_bar_code_auto: boolean }

export const newBlock = (): UnitBlock => ({ ...recordOf(TEXT_FIELDS, () => ''), is_bar_code_auto: true })

/** On the wire an option holds all its blocks side by side, each name ending in the block's suffix. */
export function blockIn(option: UnitBlocks, suffix: UnitSuffix): UnitBlock {
  const texts = recordOf(TEXT_FIELDS, (field) => option[`${field}${suffix}`])
  return { ...texts, is_bar_code_auto: option[`is_bar_code_auto${suffix}`] !== '0' }
}

export function blockFields(block: UnitBlock, suffix: UnitSuffix): Record<string, string> {
  const fields = { ...block, is_bar_code_auto: bitText(block.is_bar_code_auto) }
  return Object.fromEntries(Object.entries(fields).map(([field, value]) => [field + suffix, value]))
}
