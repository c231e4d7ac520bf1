/** For the actions that get a bare id and no kind, such as a log tab: whether the caller may see that record. */
import type { Caller } from './access'
import { defineHook } from './hooks'

export interface RecordAccess {
  /** The id that the record's log and values are kept under, which for part of a document is the whole's. */
  id: number
  isVisible: boolean
}

/** A feature answers for its own records, and with undefined for any other id. */
export const recordGuards = defineHook<(caller: Caller, id: number) => RecordAccess | undefined>()

export function accessToRecord(caller: Caller, id: number): RecordAccess | undefined {
  for (const guard of recordGuards.entries()) {
    const access = guard(caller, id)
    if (access) return access
  }
  return undefined
}
