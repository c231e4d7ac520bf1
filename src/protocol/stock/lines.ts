/** The goods lines that orders, stock-takes and transfers have in common. */
import { z } from 'zod'
import type { ProductType } from '@/domain/goods'
import type { QuantityText } from '@/domain/quantity'
import { id, json, optionalId, requiredText, text } from '../fields'

export const MAX_LINES = 500
export const MAX_SERIALS = 2000

/** A line names its goods by product, spec ids and the unit's name. An `id` of 0 or none is a new line. */
export const goodsLineFields = {
  id: optionalId('明细编号'),
  product_id: id('产品'),
  spec_ids: text('规格', 100),
  unit: text('单位', 100),
}
export type PostedGoods = Omit<z.output<z.ZodObject<typeof goodsLineFields>>, 'id'>

/** The `product_data` of a save: JSON text of its lines. */
export function postedLines<Line>(line: z.ZodType<Line>, max = MAX_LINES) {
  const lines = z.array(line, { error: '产品明细不正确' }).min(1, '请选择产品')
  return json(lines.max(max, `产品明细不能超过${max}行`), '产品明细')
}

export const serialCode = requiredText('序列号', 100)

export const serialCodes = z
  .array(serialCode, { error: '序列号不正确' })
  .max(MAX_SERIALS, `一次不能超过${MAX_SERIALS}个序列号`)
  .default([])

/** Refuses a request whose lines together carry more serial numbers than one line may. */
export function withinSerialLimit(lines: readonly { serial_sn: readonly string[] }[], context: z.RefinementCtx) {
  if (lines.reduce((count, line) => count + line.serial_sn.length, 0) > MAX_SERIALS)
    context.addIssue({ code: 'custom', message: `一次不能超过${MAX_SERIALS}个序列号` })
}

export interface ViceUnitRow {
  name: string
  ratio: QuantityText
  is_default: number
  allow_decimal: '1' | '0'
}

/** What every reply says of a line's goods. */
export interface LineGoods {
  product_id: number
  product_name: string
  product_type: ProductType
  product_img: string
  spec_ids: string
  spec_names: string
  bar_code: string
  unit: string
  unit_id: number | ''
  allow_decimal: '1' | '0'
  is_serial_number: '1' | '0'
  is_multi_unit: '1' | '0'
  vice_unit_list: ViceUnitRow[]
}
