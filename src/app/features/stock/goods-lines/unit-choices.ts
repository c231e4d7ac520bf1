/** The units in which a line's goods can be traded, each with its price. */
import { MAIN_SLOT, PRESET_NUMBERS, unitConfigs, type PriceKind } from '@/domain/goods'
import type { Price } from '@/domain/quantity'
import { isBlankOrZero } from '@/domain/values'
import type { ProductInfo, SpecOption } from '@/protocol/stock/goods'

export interface UnitChoice {
  unit_name: string
  price: Price
  tax_rate: string
  allow_decimal: '1' | '0'
}

interface Product extends Pick<
  ProductInfo,
  'unit' | 'allow_decimal' | 'is_multi_unit' | 'vice_unit_list' | 'sale_price_type'
> {
  spec_options: readonly Partial<SpecOption>[]
}

/** A sale goes by the counterparty's preset price, where the unit has one. */
export function unitChoices(product: Product, specIds: string, prices: PriceKind): UnitChoice[] {
  const option = product.spec_options.find(({ spec_ids }) => spec_ids === specIds) ?? product.spec_options[0]
  if (!option) return []
  const presetNumber = prices === 'sale' && PRESET_NUMBERS.find((number) => number === Number(product.sale_price_type))

  const choices = unitConfigs(product).map(({ suffix, unit_name }, slot) => {
    const preset = presetNumber ? option[`preset_price${presetNumber}${suffix}`] : ''
    const unit = slot === MAIN_SLOT ? product : product.vice_unit_list[slot - 1]
    return {
      unit_name,
      price: (isBlankOrZero(preset) ? option[`${prices}_price${suffix}`] : preset) || '0.00',
      tax_rate: option[`${prices}_tax_rate${suffix}`] ?? '',
      allow_decimal: unit?.allow_decimal ?? '0',
    }
  })
  return choices.filter(({ unit_name }) => unit_name !== '')
}

/** A line in a unit that the product no longer has counts as being in the main unit. */
export function chosenUnit(units: readonly UnitChoice[], name: string): UnitChoice | undefined {
  return units.find(({ unit_name }) => unit_name === name) ?? units[0]
}
