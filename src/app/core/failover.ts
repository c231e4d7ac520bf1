/**
 * Retries, and the move to the backup root. The count of failures is shared by all requests and any success clears
 * it; three failures move the rest of the run to the backup, and three more there give the request up.
 */
import { pause } from '@/app/platform/pause'
import { HTTP_OK, type Answer } from '@/app/platform/transport'

const MAX_RETRIES = 3
const FIRST_WAIT_MS = 1000
const LONGEST_WAIT_MS = 5000

export function createFailover({ baseUrl, backupUrl }: { baseUrl: string; backupUrl: string }) {
  let useBackupUrl = false
  let failCount = 0

  /** Gives the text of the first attempt that ends in HTTP 200. */
  return async function withFailover(attempt: (root: string) => Promise<Answer>): Promise<string> {
    let ownFailures = 0
    for (;;) {
      const { status, text } = await attempt(useBackupUrl ? backupUrl : baseUrl)
      if (status === HTTP_OK) {
        failCount = 0
        return text
      }
      if (++failCount < MAX_RETRIES) {
        await pause(Math.min(FIRST_WAIT_MS * 2 ** ownFailures++, LONGEST_WAIT_MS))
        continue
      }
      failCount = 0
      if (useBackupUrl) console.error(`备用地址请求失败${MAX_RETRIES}次，请求最终失败`)
      if (useBackupUrl || !backupUrl) throw new Error(`request fail: status ${status}`)
      console.warn(`主地址请求失败${MAX_RETRIES}次，切换到备用地址`)
      useBackupUrl = true
      ownFailures = 0
      await pause(FIRST_WAIT_MS)
    }
  }
}
