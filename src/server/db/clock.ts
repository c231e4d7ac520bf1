import { formatDateTime } from '@/domain/dates'

/** In milliseconds. */
export const MINUTE = 60_000
export const DAY = 24 * 60 * MINUTE

const systemClock = () => Date.now()
let clock = systemClock

/** The present moment as it is stored and shown: local time, "2026-03-31 09:30:00". */
export function now(): string {
  return formatDateTime(clock())
}

/** Has `now` read another clock meanwhile. It holds for the whole process, so use it only before anyone is served. */
export async function withClock<Result>(other: () => number, work: () => Promise<Result>): Promise<Result> {
  clock = other
  try {
    return await work()
  } finally {
    clock = systemClock
  }
}
