/** The rows of a product that the book's settings may hide or require. A hidden row keeps what it holds. */
import { settingRow } from '@/app/ui/form/setting-rows'
import type { Check } from '@/app/ui/operation/checks'
import type { PriceKind } from '@/domain/goods'
import { keysOf } from '@/domain/records'
import { isBlankOrZero } from '@/domain/values'
import { blocksInUse, optionsInUse, type Draft } from './draft'
import { PRICES } from './prices/price-rows'

const KINDS = keysOf(PRICES)

export const barcodeRow = () => settingRow('product_barcode')
export const rateRow = (kind: PriceKind) => settingRow(`product_${kind}_tax_rate`)
export const warningRow = () => settingRow('product_stock_forewarn')

export const shownRates = () => KINDS.filter((kind) => rateRow(kind).shown).map((kind) => PRICES[kind].rate)

/** A rate of 0 is a rate, and a barcode that will be made is a barcode. */
export function blockChecks(draft: Draft): Check[] {
  const lacksRate = (kind: PriceKind) => blocksInUse(draft).some((block) => block[PRICES[kind].rate.field] === '')
  const lacksBarcode = () => blocksInUse(draft).some((block) => !block.is_bar_code_auto && block.bar_code === '')
  return [
    ...KINDS.map((kind): Check => [
      () => rateRow(kind).required && lacksRate(kind),
      `请填写${PRICES[kind].rate.label}`,
    ]),
    [() => barcodeRow().required && lacksBarcode(), '请填写产品条码'],
  ]
}

export function warningCheck(draft: Draft): Check {
  const lacksLimits = () => optionsInUse(draft).some(({ limits }) => Object.values(limits).every(isBlankOrZero))
  return [() => warningRow().required && (draft.is_stock_warning === '0' || lacksLimits()), '请设置库存预警']
}
