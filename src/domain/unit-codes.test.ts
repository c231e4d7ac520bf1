import { expect, test } from 'vitest'
import { firstRepeat, newCodes, parseCodes, splitCodes } from './unit-codes'

test('a text is split at whatever is no letter, digit or Chinese character', () => {
  expect(splitCodes(' A1-B2/C3，电脑4\nｅ5_f')).toEqual(['A1', 'B2', 'C3', '电脑4', '5', 'f'])
})

test('blanks around a typed code do not make it another', () => {
  expect(firstRepeat(['A', 'B', 'b', ' A '])).toBe('A')
  expect(firstRepeat(['A', 'B'])).toBeUndefined()
  expect(newCodes('A1-B2/C3,A1', ['B2 '])).toMatchObject({ added: ['A1', 'C3'], repeated: 2 })
})

test('among limits only allowed codes are taken, as far as there is room', () => {
  const taken = newCodes('X,K9,K1,K1,K2', ['K9', 'K8'], { allowed: ['K1', 'K2'], cap: 3 })
  expect(taken).toEqual({ added: ['K1'], outside: 1, repeated: 2, overCap: 1 })
})

test('zeros are a code like any other, and an unreadable list holds none', () => {
  expect([newCodes('000', []).added, parseCodes('[1'), parseCodes('{}')]).toEqual([['000'], [], []])
})
