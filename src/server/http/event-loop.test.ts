/** How work is spread over the turns of the real event loop, whose timers and requests take theirs one after another. */
import { setImmediate } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { inTurn } from './fair-share'

const WORK_MS = 60

/** How much long work has been done since the event loop last turned, and the most there ever was. */
let [since, most] = [0, 0]

function work() {
  for (const end = performance.now() + WORK_MS; performance.now() < end;);
  most = Math.max(most, ++since)
}

test('companies that rest from long work come back one at a time, and new requests are read between them', async () => {
  const companies = [1, 2, 3]
  await Promise.all(companies.map((company) => inTurn(company, work)))
  ;[since, most] = [0, 0]
  let isDone = false
  const others = companies.flatMap((company) => [1, 2].map(() => inTurn(company, work)))
  void Promise.all(others).then(() => (isDone = true))
  for (; !isDone; since = 0) await setImmediate()

  expect(most).toBe(1)
})
