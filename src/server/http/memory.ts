/**
 * What open requests keep in memory: the bodies that arrive, and the replies that nobody has read yet. When it grows too
 * much, the request that holds most is cut off, which is never one of a phone that reads.
 */
import type { Writable } from 'node:stream'

const MOST_BYTES = 64 * 1024 * 1024

const held = new Map<Writable, number>()
let total = 0

function release(response: Writable) {
  total -= held.get(response) ?? 0
  held.delete(response)
}

function cutOffLargest() {
  const [[response] = []] = [...held].toSorted(([, a], [, b]) => b - a)
  if (!response) return
  release(response)
  response.destroy()
}

export function hold(response: Writable, bytes: number) {
  if (!held.has(response)) response.once('close', () => release(response))
  held.set(response, (held.get(response) ?? 0) + bytes)
  total += bytes
  while (total > MOST_BYTES) cutOffLargest()
}
