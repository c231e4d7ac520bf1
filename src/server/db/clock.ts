import { formatDateTime } from '@/domain/dates'

/** The present moment as it is stored and shown: local time, "2026-03-31 09:30:00". */
export function now(): string {
  return formatDateTime(new Date())
}
