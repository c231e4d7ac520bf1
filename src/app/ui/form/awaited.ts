/**
 * What a form is still asking for, such as a fee rule or a due date, keeps it from saving: it would post a wrong value,
 * or none. As the answer may never come, it does so for a while only.
 */
import { PATIENCE_MS } from '@/app/platform/in-time'
import { usePage } from '@/app/platform/page'
import { pause } from '@/app/platform/pause'

export const NOT_LOADED = '数据尚未加载完成，暂时不能保存'

const RETRY_MS = 3000
const MOMENT_MS = 3000
const GLANCE_MS = 100

/** `since` is when the answer was first wanted, and undefined while none is. */
export function isAwaited(since: number | undefined): boolean {
  return since !== undefined && performance.now() - since < PATIENCE_MS
}

/** On an ordinary line the answer is there in a moment, and a save that waits for it spares the user a second tap. */
export async function waitAMoment(isMissing: () => boolean): Promise<void> {
  const since = performance.now()
  while (isMissing() && performance.now() - since < MOMENT_MS) await pause(GLANCE_MS)
}

/** Asks once, and then, after a failure or if it hangs, for as long as the page is open and wants the answer. */
export function useAsking() {
  const page = usePage()
  const rest = (milliseconds: number) => new Promise<void>((resolve) => page.after(milliseconds, resolve))

  return async function keepAsking(isWanted: () => boolean, ask: () => Promise<unknown>): Promise<void> {
    for (;;) {
      await Promise.race([ask(), rest(PATIENCE_MS)])
      if (isWanted()) await rest(RETRY_MS)
      if (!isWanted()) return
    }
  }
}
