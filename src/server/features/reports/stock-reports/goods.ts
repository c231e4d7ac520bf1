/** The goods on a report's rows. They are joined by id alone: those in the bin or of an ended share keep their rows. */
import type { ReportedGoods } from '@/protocol/reports/stock-reports'
import { products, variants } from '@/server/db/tables/catalogue'
import { addressOf } from '@/server/engines/attachments'

export const GOODS = { id: products.id, name: products.name, picture: products.picture, specNames: variants.specNames }

export function reportedGoods(origin: string, goods: Record<'name' | 'picture' | 'specNames', string>): ReportedGoods {
  const { name, picture, specNames } = goods
  return { product_name: name, spec_names: specNames, main_img: picture && addressOf(origin, picture) }
}
