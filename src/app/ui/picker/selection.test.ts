import { expect, test } from 'vitest'
import { createSelection } from './selection'

const [ann, bob, withoutLogin] = [
  { id: 1, login: 12 },
  { id: 2, login: 15 },
  { id: 3, login: 0 },
] as const
const everyone = [ann, bob, withoutLogin]

const selectionOf = (keys?: string) =>
  createSelection<(typeof everyone)[number]>({
    idOf: (row) => row.id,
    preselected: { keys, keyOf: (row) => row.login },
  })

test('starts from the earlier choice, in which blanks and 0 name no one', () => {
  const selection = selectionOf('12,,0,15')
  expect(everyone.filter(selection.has)).toEqual([ann, bob])
  selection.toggle(ann)
  selection.toggle(withoutLogin)
  expect(everyone.filter(selection.has)).toEqual([bob, withoutLogin])
})

test('knows when the rows on screen do not hold the whole answer', () => {
  const selection = selectionOf('15')
  expect(selection.isWithin([ann])).toBe(false)
  expect(selection.isWithin([bob])).toBe(true)
  selection.toggle(ann)
  expect(selection.isWithin([bob])).toBe(false)
})
