import { formatDateTime } from '@/domain/dates'

/** In milliseconds. */
export const MINUTE = 60_000
export const DAY = 24 * 60 * MINUTE

/** How long the server keeps what an open form needs. It may be saved after a week of holidays. */
export const FORM_DAYS = 14

const systemClock = () => Date.now()
let clock = systemClock

let last = { second: NaN, text: '' }

/** The present moment as it is stored and shown: local time, "2026-03-31 09:30:00". */
export function now(): string {
  const moment = clock()
  const second = Math.floor(moment / 1000)
  if (second !== last.second) last = { second, text: formatDateTime(moment) }
  return last.text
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
