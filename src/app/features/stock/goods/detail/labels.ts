import { maskPrice } from '@/app/core/price-mask'
import type { GoodsLabel } from '@/app/features/tools/printing'
import { unitConfigs } from '@/domain/goods'
import { isBlankOrZero } from '@/domain/values'
import type { ProductInfo } from '@/protocol/stock/goods'

/** One label for each spec and unit that has a barcode. */
export function collectLabelData(product: ProductInfo): GoodsLabel[] {
  return product.spec_options
    .flatMap((option) =>
      unitConfigs(product).map(({ suffix, unit_name }) => ({
        name: product.product_name,
        spec: option.spec_names,
        unit: unit_name,
        price: maskPrice('sale', option[`sale_price${suffix}`]),
        barcode: option[`bar_code${suffix}`],
      })),
    )
    .filter(({ barcode }) => !isBlankOrZero(barcode))
}
