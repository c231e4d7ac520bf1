/** What a successful write tells the pages beneath it. */
import { emit, type RefreshEventName } from '@/app/platform/events'
import { raiseFlags, type RefreshFlag } from '@/app/platform/storage'
import type { RefreshPayload } from '@/domain/refresh-events'

/**
 * An event with its payload, a bare event (whose reason is "refresh"), or a flag that a page reads when it is next
 * shown. `false` is skipped, so that `editing && event` can stand in a list.
 */
export type Notice = readonly [RefreshEventName, RefreshPayload] | RefreshEventName | RefreshFlag | false

function isFlag(name: string): name is RefreshFlag {
  return /^(sync|Sync|refresh)_/.test(name)
}

export function sendNotices(notices: readonly Notice[]): void {
  for (const notice of notices) {
    if (notice === false) continue
    if (typeof notice !== 'string') emit(...notice)
    else if (isFlag(notice)) raiseFlags(notice)
    else emit(notice)
  }
}
