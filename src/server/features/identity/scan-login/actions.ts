/** A code belongs to the first user who scans it. Only that user can answer it, and only once. */
import { eq } from 'drizzle-orm'
import { scanLoginActions } from '@/protocol/identity/scan-login'
import { now } from '@/server/db/clock'
import { refuse } from '@/server/db/refusal'
import type { Caller } from '@/server/engines/access'
import { writeLog } from '@/server/engines/log'
import { action } from '@/server/http/action'
import { loginCodes } from './tables'

function unansweredCode({ db, user }: Caller, text: string) {
  const code = db.select().from(loginCodes).where(eq(loginCodes.code, text)).get() ?? refuse('这不是有效的登录二维码')
  if (code.expiresAt <= now()) refuse('二维码已过期，请刷新后重新扫描')
  const isOwn = code.state === 'scanned' && code.userId === user.id
  return code.state === 'issued' || isOwn ? code : refuse('二维码已被使用，请刷新后重新扫描')
}

export const onScanLoginQRCode = action(scanLoginActions.OnScanLoginQRCode, {
  right: 'none',
  run(caller, { unique_id }) {
    const { code } = unansweredCode(caller, unique_id)
    caller.db
      .update(loginCodes)
      .set({ state: 'scanned', userId: caller.user.id })
      .where(eq(loginCodes.code, code))
      .run()
  },
})

export const scanAuthorizedLogin = action(scanLoginActions.ScanAuthorizedLogin, {
  right: 'none',
  run(caller, { unique_id, is_login }) {
    const { code, state } = unansweredCode(caller, unique_id)
    if (state !== 'scanned') refuse('请先扫描二维码')
    caller.db
      .update(loginCodes)
      .set({ state: is_login ? 'allowed' : 'refused', bookId: caller.book.id })
      .where(eq(loginCodes.code, code))
      .run()
    if (is_login) writeLog(caller, { operation: '登录', detail: '扫码授权电脑版登录' })
  },
})
