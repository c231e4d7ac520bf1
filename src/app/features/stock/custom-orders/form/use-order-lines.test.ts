import { expect, test } from 'vitest'
import { outlinedColumns, outlinedLine } from '@/domain/template-outline'
import { useOrderLines } from './use-order-lines'

test('a picked product is charged by the formulas of the order, not by those of its latest template', () => {
  const outline = { 长: {}, 折后: { formula: '小计 * 0.9' }, 小计: { formula: '长 * 90' }, 总金额: { formula: '折后' } }
  const columns = outlinedColumns(outline, (title) => title.charCodeAt(0))
  const attrs = outlinedLine(columns, { 长: 5, 折后: 450, 小计: 500, 总金额: 450 })
  const lines = useOrderLines(() => columns)
  lines.addProducts([{ id: 1, product_id: 1, goods_name: '', attrs, main_img: '', is_auto_calculation: '0' }])
  expect(lines.list.value[0]?.fields.total_amount).toBe('405')
})
