import { expect, test } from 'vitest'
import type { CategoryNode } from '@/protocol/master-data/categories'
import { answerOf, markOf, toggled } from './subject-marks'

const subject = (id: number, name: string, children: CategoryNode[] = []): CategoryNode => ({
  category_id: id,
  category_name: name,
  sort_id: id,
  is_delete: 0,
  child_data: children,
})
const retail = subject(11, '零售')
const sales = subject(1, '销售', [retail, subject(12, '批发'), subject(13, '网店')])
const interest = subject(2, '利息')

test('a parent is marked by its children, and its own mark goes from some to all to none', () => {
  const some = toggled(retail, new Set([2]))
  const all = toggled(sales, some)
  const none = toggled(sales, all)
  expect([some, all, none].map((ticked) => markOf(sales, ticked))).toEqual(['mixed', true, false])
  expect([...none]).toEqual([2])
})

test.each([
  { ticked: [], names: '', ids: '', childIds: '' },
  { ticked: [2], names: '利息', ids: '2', childIds: '' },
  { ticked: [2, 13, 11], names: '销售/零售,销售/网店,利息', ids: '1,2', childIds: '11,13' },
])('answers $ticked in the order of the tree', ({ ticked, names, ids, childIds }) => {
  expect(answerOf([sales, interest], new Set(ticked))).toMatchObject({
    category_name: names,
    category_ids: ids,
    category_ids2: childIds,
  })
})
