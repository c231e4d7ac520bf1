/** The units in which a catalogue product is sold, each with its price. */
import { unitConfigs } from '@/domain/goods'
import { m_isEmptyStr } from '@/domain/values'
import type { ViceUnit } from '@/protocol/stock/goods'
import { listOf, type CatalogueEntry } from './goods-line'

export interface UnitChoice {
  name: string
  price: string
}

interface PricedOption extends Partial<Record<`sale_price${string}` | `preset_price${string}`, string>> {
  spec_ids: string | number
}

/** What is read of a product. Its two lists may come as JSON text. */
interface PricedProduct {
  unit?: string
  vice_unit_list?: ViceUnit[] | string
  spec_options?: PricedOption[] | string
  sale_price_type?: string | number
}

/** A product without specs gives none. A preset price that is not set gives way to the unit's sale price. */
export function unitChoices(product: PricedProduct, line: CatalogueEntry, lineUnit: string): UnitChoice[] {
  const options = listOf(product.spec_options)
  const option = options.find(({ spec_ids }) => String(spec_ids) === line.specIds) ?? options[0]
  if (!option) return []

  const vice_unit_list = listOf(product.vice_unit_list ?? line.viceUnits)
  const units = unitConfigs({ unit: product.unit || lineUnit, is_multi_unit: '1', vice_unit_list })
  return units.flatMap(({ suffix, unit_name: name }) => {
    const preset = m_isEmptyStr(product.sale_price_type)
      ? ''
      : option[`preset_price${product.sale_price_type}${suffix}`]
    const price = m_isEmptyStr(preset) ? option[`sale_price${suffix}`] : preset
    return name ? [{ name, price: price || '0.00' }] : []
  })
}
