import { expect, test } from 'vitest'
import { codesIn, firstRepeat, newCodes, parseCodes } from './unit-codes'

test.each<[string, string, 'whole' | 'pieces', string[], string[]]>([
  ['a new label keeps its hyphen', 'ZT-010', 'whole', [], ['ZT-010']],
  [
    'only separators cut a new label',
    ' A-1 B/2,C.3，D4;E5；F6、G7\nH8 - ',
    'whole',
    [],
    'A-1 B/2 C.3 D4 E5 F6 G7 H8'.split(' '),
  ],
  [
    'a new text that is pasted falls apart',
    'A1-B2/C3，⻋载4\nｅ5_f',
    'pieces',
    [],
    ['A1', 'B2', 'C3', '车载4', '5', 'f'],
  ],
  ['a stored code is found as it is', 'CZ-77,K\u200B/1', 'pieces', ['CZ-77', '77', 'K/1 '], ['CZ-77', 'K/1']],
  ['a label that is stored in pieces is found too', 'ZT-010,ZT-011', 'whole', ['ZT', '010'], ['ZT', '010', 'ZT-011']],
])('%s', (_, text, newAs, known, codes) => expect(codesIn(text, newAs, known)).toEqual(codes))

test('blanks around a typed code do not make it another', () => {
  expect(firstRepeat(['A', 'B', 'b', ' A '])).toBe('A')
  expect(firstRepeat(['A', 'B'])).toBeUndefined()
  expect(newCodes(['A1', 'B2', 'C3', 'A1'], ['B2 '])).toMatchObject({ added: ['A1', 'C3'], repeated: 2 })
})

test('among limits only allowed codes are taken, as far as there is room', () => {
  const taken = newCodes(['X', 'K9', 'K1', 'K1', 'K2'], ['K9', 'K8'], { allowed: ['K1', 'K2'], cap: 3 })
  expect(taken).toEqual({ added: ['K1'], outside: 1, repeated: 2, overCap: 1 })
})

test('zeros are a code like any other, and an unreadable list holds none', () => {
  expect([newCodes(['000'], []).added, parseCodes('[1'), parseCodes('{}')]).toEqual([['000'], [], []])
})
