import {
  CONTROL,
  fieldOf,
  programLength,
  SUMMARY_ROWS,
  summaryRowOf,
  type TemplateColumn,
} from '@/domain/template-columns'
import { firstRepeat } from '@/domain/unit-codes'
import { MAX_PROGRAM_LENGTH, type PostedColumn } from '@/protocol/stock/product-templates'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import { fieldRecords } from './records'

/** The user's columns in the order posted, then the summary rows. A malformed formula is kept, but gives no value. */
export function columnsToStore(book: Book, posted: PostedColumn[]): TemplateColumn[] {
  const own = posted.filter(({ field_id }) => !summaryRowOf(field_id))
  if (own.length === 0) refuse('请至少添加一个模板属性')
  if (firstRepeat(posted.map(({ field_id }) => field_id))) refuse('该属性已存在')
  fieldRecords.getMany(
    book,
    own.map(({ field_id }) => Number(field_id)),
  )
  if (programLength(posted) > MAX_PROGRAM_LENGTH) refuse(`公式和函数代码合计不能超过${MAX_PROGRAM_LENGTH}个字`)

  const summaryRows = SUMMARY_ROWS.map(({ field_id, field_title, module_type_arr }) => ({
    ...(posted.find((column) => column.field_id === field_id) ?? refuse(`模板缺少“${field_title}”`)),
    control_type: CONTROL.number,
    module_type_arr,
  }))
  return [...own, ...summaryRows].map((column, index) => ({
    ...column,
    field: fieldOf(column.field_id),
    is_sys: index < own.length ? '0' : '1',
    sort_id: String(index + 1),
  }))
}
