/** Stock, and the documents that still wait for goods, hold a product's specs and units as they are. */
import { MAIN_SLOT } from '@/domain/goods'
import type { ProductForm } from '@/protocol/stock/goods'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import type { Product } from '@/server/db/tables/catalogue'
import { awaitedGoods, unitOfLine, type AwaitedLine, type GoodsBook } from '@/server/engines/catalogue'
import { levelsOf } from '../parts'
import type { PostedViceUnit } from './units'

export function locksOn(book: Book, goods: GoodsBook, product: Product) {
  const stocked = levelsOf(goods, product.id).filter(({ quantity }) => !quantity.eq(0))
  const awaited = awaitedGoods.entries().flatMap((linesOf) => linesOf(goods, product.id))

  /** Another book's document cannot be found by its name here. */
  function refuseAwaited(subject: string, change: string, { bookId, document }: AwaitedLine): never {
    refuse(`${subject}还在未完成的${bookId === book.id ? document : '其它账套单据'}中，不能${change}`)
  }

  /** Without a variant, whatever holds any of them. */
  function refuseIfHeld(subject: string, change: string, variantId?: number): void {
    const holds = (row: { variantId: number }) => variantId === undefined || row.variantId === variantId
    if (stocked.some(holds)) refuse(`${subject}有库存，不能${change}`)
    const line = awaited.find(holds)
    if (line) refuseAwaited(subject, change, line)
  }

  function checkChanges(form: ProductForm, viceUnits: PostedViceUnit[]): void {
    if (form.unit_id !== product.unitId) refuseIfHeld('产品', '更换主单位')
    if (form.spec_mode !== product.isMultiSpec) refuseIfHeld('产品', '切换规格模式')
    if (form.is_serial_number && !product.hasSerials && stocked.length > 0) refuse('产品已有库存，不能开启序列号功能')

    for (const line of awaited) {
      const used = unitOfLine(goods, product, line)
      if (!used || used.slot === MAIN_SLOT) continue
      if (!viceUnits.some(({ unitId, ratio }) => unitId === used.id && ratio.eq(used.ratio)))
        refuseAwaited(`副单位“${used.name}”`, '删除或修改换算倍数', line)
    }
  }

  return { refuseIfHeld, checkChanges }
}

export type Locks = ReturnType<typeof locksOn>
