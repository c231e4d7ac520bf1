import { expect, test } from 'vitest'
import { fillFromIdCard, newEmployee } from './draft'

const BLANK_CARD = { name: '', sex: '', birth: '', address: '', id_no: '' }

test.each([
  [{ id_no: '330106199003071234' }, { id_code: '330106199003071234' }],
  [{ name: '李小禾' }, { real_name: '李小禾' }],
  [{ birth: '1990-03-07' }, { birthday: '1990-03-07', birthday_type: 1 }],
])('a card that shows only %o changes nothing else', (read, changes) => {
  const typed = { ...newEmployee(), real_name: '手填', sex: '女', address: '杭州', birthday_type: 2 } as const
  const draft = { ...typed }
  fillFromIdCard(draft, { ...BLANK_CARD, ...read })
  expect(draft).toEqual({ ...typed, ...changes })
})
