import { expect, it } from 'vitest'
import { cardGroup, hasCards, nestedGroup, type CardLayout } from './cards'
import { IF_FILLED, showRows } from './rows'

it.each([
  [0, ['0']],
  ['  ', ['']],
  [undefined, ['']],
  ['5', ['5', '5']],
])('a value of %j gives the rows %j, a zero counting as a value only where the row is always shown', (value, shown) => {
  const rows = showRows({ value }, [
    ['always', 'value'],
    ['if filled', 'value', IF_FILLED],
  ])
  expect(rows.map((row) => row.value)).toEqual(shown)
})

it('draws no group for a link that names nothing, nor a heading over empty parts', () => {
  const layout: CardLayout<{ id: number }> = { head: ['编号:', 'id'], rows: [] }
  const groups = [undefined, { id: 0 }, [], { id: 7 }].map((entries) => cardGroup('关联', entries, layout))
  expect(groups.map(hasCards)).toEqual([false, false, false, true])
  expect(hasCards(nestedGroup('对冲', groups.slice(0, 3)))).toBe(false)
  expect(nestedGroup('对冲', groups).parts).toHaveLength(1)
})
