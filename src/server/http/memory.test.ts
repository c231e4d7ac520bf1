import { PassThrough } from 'node:stream'
import { expect, test } from 'vitest'
import { hold } from './memory'

const MB = 1024 * 1024

test('when open requests hold too much, the one that holds most is cut off', () => {
  const [largest, small, large] = [new PassThrough(), new PassThrough(), new PassThrough()]
  hold(largest, 20 * MB)
  hold(largest, 20 * MB)
  hold(small, MB)
  expect(largest.destroyed).toBe(false)

  hold(large, 30 * MB)
  expect([largest, small, large].map(({ destroyed }) => destroyed)).toEqual([true, false, false])
  small.destroy()
  large.destroy()
})
