import { expect, test } from 'vitest'
import { addressOf, fromHash, toHash } from './address'

test('a query value arrives unchanged, whatever it holds', () => {
  const query = { title: '100%', code: 'a&b=c#d?e+f 甲', blank: '' }
  expect(fromHash(toHash(addressOf('helpDocument', { ...query, id: 7, absent: undefined })))).toEqual({
    name: 'helpDocument',
    query: { ...query, id: '7' },
  })
})

test('a malformed address opens nothing or keeps its text, and never throws', () => {
  expect(fromHash('#/pages/nowhere')).toBeUndefined()
  expect(fromHash('#/pages/common/helpDocument/helpDocument?title=100%')?.query).toEqual({ title: '100%' })
})
