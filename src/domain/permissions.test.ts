import { expect, test } from 'vitest'
import { roleAllows } from './permissions'

test('only "1" or 1 allows, and whatever is missing denies', () => {
  const flags = ['1', 1, '0', 0, '', '1.0', '01', 'true', 2]
  expect(flags.filter((add) => roleAllows({ income_list: { add } }, 'income_list', 'add'))).toEqual(['1', 1])
  expect(roleAllows({ income_list: { add: '1' } }, 'income_list', 'show')).toBe(false)
  expect(roleAllows({}, 'income_list', 'add')).toBe(false)
  expect(roleAllows(undefined, 'income_list', 'add')).toBe(false)
})
