import { expect, test } from 'vitest'
import { firstRepeat, newCodes, parseCodes, splitCodes } from './unit-codes'

test('a text is split at whatever is no letter, digit or Chinese character', () => {
  expect(splitCodes(' A1-B2/C3，电脑4\nｅ5_f')).toEqual(['A1', 'B2', 'C3', '电脑4', '5', 'f'])
})

test('blanks around a typed code do not make it another', () => {
  expect(firstRepeat(['A', 'B', 'b', ' A '])).toBe('A')
  expect(firstRepeat(['A', 'B'])).toBeUndefined()
  expect(newCodes('A1-B2/C3,A1', ['B2 '])).toEqual({ added: ['A1', 'C3'], skipped: 2 })
})

test('a scan of zero and an unreadable list give no codes', () => {
  expect([newCodes('000', []).added, parseCodes('[1'), parseCodes('{}')]).toEqual([[], [], []])
})
