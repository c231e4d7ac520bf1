import { assert, expect, test } from 'vitest'
import { outlinedColumns, outlinedLine } from '@/domain/template-outline'
import { confirmLine, leaveCell, recalculated } from './typed-numbers'

const outline = {
  长: { min_value: '5', max_value: '10', decimal_point: '2' },
  总金额: { body: 'return 【长】 == 7 ? "面议" : 【长】 * 2' },
}
const columns = outlinedColumns(outline, () => 1)
const length = columns[0] ?? expect.unreachable()

test.each([
  ['12', '10', '20', '长不能大于10'],
  ['3', '5', '10', '长不能小于5'],
  ['6.14159', '6.14', '12.28', undefined],
  ['0', '0', '', undefined],
  ['六', '六', '', undefined],
])('leaving a cell at %s makes it %s', (typed, field1, total_amount, problem) => {
  const left = leaveCell(columns, outlinedLine(columns, { 长: typed }), length)
  expect([left.values, left.problem]).toMatchObject([{ field1, total_amount }, problem])
})

test('a column that reads a later one has its present figure, and one that counts itself goes on by one', () => {
  const outline = {
    长: {},
    小计: { formula: '面积 * 100' },
    面积: { formula: '长 * 2' },
    次数: { formula: '次数 + 1' },
  }
  const ordered = outlinedColumns(outline, (title) => Object.keys(outline).indexOf(title) + 1)
  const typed = outlinedLine(ordered, { 长: 12, 小计: 200, 面积: 2, 次数: 3 })
  expect(recalculated(ordered, typed)).toMatchObject(outlinedLine(ordered, { 长: 12, 小计: 2400, 面积: 24, 次数: 4 }))
})

test('a pasted text chooses its rule as the typed one does, with the blank that both end with', () => {
  const [material, total] = outlinedColumns(
    { 材质: { control: 'text' }, 总金额: { formula: '3', rules: ['材质', { '青石 ': '5' }] } },
    () => 1,
  )
  assert(material && total)
  const line = { [material.field]: '\u2ed8\u2f6f ', [total.field]: '3' }
  expect(leaveCell([material, total], line, material).values).toEqual({ field1: '青石 ', total_amount: '5' })
})

test.each([
  ['06.505', '6.51', undefined],
  ['12', '12', '长不能大于10'],
  ['六', '六', '长请输入正确的数字'],
  ['7', '7', '总金额请输入正确的数字'],
])('confirming a line at %s', (typed, field1, problem) => {
  expect(confirmLine(columns, outlinedLine(columns, { 长: typed }))).toMatchObject({ values: { field1 }, problem })
})
