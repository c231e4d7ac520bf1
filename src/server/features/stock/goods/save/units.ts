import { eq } from 'drizzle-orm'
import type { ProductForm } from '@/protocol/stock/goods'
import { refuse } from '@/server/db/refusal'
import { units, viceUnits, type Product } from '@/server/db/tables/catalogue'
import { unitRecords, type GoodsBook } from '@/server/engines/catalogue'
import { refuseRepeats } from './pairing'

/** Lines name a unit by its name alone, so no two units of a product may share one. */
export function postedViceUnits(goods: GoodsBook, form: ProductForm) {
  const posted = form.is_multi_unit ? form.vice_unit_list : []
  if (posted.length > 0 && form.is_serial_number) refuse('已开启多单位功能，不能开启序列号')
  refuseRepeats(
    '副单位',
    posted.map(({ name }) => name),
  )
  const chosen = posted.findIndex(({ is_default }) => is_default)
  return posted.map(({ name, ratio }, position) => {
    const unitId = (unitRecords.all(goods, eq(units.name, name))[0] ?? refuse(`副单位“${name}”不存在`)).id
    if (unitId === form.unit_id) refuse(`副单位“${name}”不能与主单位相同`)
    return { slot: position + 1, unitId, ratio, isDefault: position === chosen }
  })
}

export type PostedViceUnit = ReturnType<typeof postedViceUnits>[number]

export function saveViceUnits({ db, id: bookId }: GoodsBook, { id: productId }: Product, posted: PostedViceUnit[]) {
  db.delete(viceUnits).where(eq(viceUnits.productId, productId)).run()
  for (const unit of posted)
    db.insert(viceUnits)
      .values({ ...unit, bookId, productId })
      .run()
}
