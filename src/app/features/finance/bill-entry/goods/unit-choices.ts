/** The units in which a catalogue product is sold, each with its price. */
import { m_isEmptyStr } from '@/domain/values'
import type { ProductInfo } from '@/protocol/stock/goods'
import { listOf, type CatalogueEntry } from './goods-line'

const MAX_VICE_UNITS = 3

export interface UnitChoice {
  name: string
  price: string
}

/** A product without specs gives none. A preset price that is not set gives way to the unit's sale price. */
export function unitChoices(product: ProductInfo, line: CatalogueEntry, lineUnit: string): UnitChoice[] {
  const options = listOf(product.spec_options)
  const option = options.find(({ spec_ids }) => String(spec_ids) === line.specIds) ?? options[0]
  if (!option) return []

  const viceUnits = listOf(product.vice_unit_list ?? line.viceUnits).slice(0, MAX_VICE_UNITS)
  return [product.unit || lineUnit, ...viceUnits.map(({ name }) => name)].flatMap((name, position) => {
    const suffix = position === 0 ? '' : `_${position}`
    const preset = m_isEmptyStr(product.sale_price_type)
      ? ''
      : option[`preset_price${product.sale_price_type}${suffix}`]
    const price = m_isEmptyStr(preset) ? option[`sale_price${suffix}`] : preset
    return name ? [{ name, price: price || '0.00' }] : []
  })
}
