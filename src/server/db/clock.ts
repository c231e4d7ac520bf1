import { formatDateTime } from '@/domain/dates'

/** In milliseconds. */
export const MINUTE = 60_000
export const DAY = 24 * 60 * MINUTE

/** The present moment as it is stored and shown: local time, "2026-03-31 09:30:00". */
export function now(): string {
  return formatDateTime(new Date())
}
