import { eq } from 'drizzle-orm'
import { bit } from '@/domain/bit'
import { WRONG_COMMAND_PASSWORD } from '@/domain/passwords'
import { lockActions } from '@/protocol/identity/lock'
import { refuse } from '@/server/db/refusal'
import { users, type User } from '@/server/db/tables/access'
import { hashSecret, matchesHash, requireSayOverAccount, throttled, type Caller } from '@/server/engines/access'
import { writeLog } from '@/server/engines/log'
import { action } from '@/server/http/action'

const stateText = (isOn: boolean) => (isOn ? '开启' : '关闭')

async function requireDigits({ db, user }: Caller, digits: string) {
  if (!user.usesCommandPassword) refuse('尚未开启口令密码')
  if (!(await throttled(db, `command:${user.id}`, () => matchesHash(digits, user.commandPasswordHash))))
    refuse(WRONG_COMMAND_PASSWORD)
}

function saveLock(caller: Caller, changes: Partial<User>, detail: string) {
  requireSayOverAccount(caller)
  caller.db.update(users).set(changes).where(eq(users.id, caller.user.id)).run()
  writeLog(caller, { operation: '修改', detail })
}

export const getSecureSetting = action(lockActions.GetSecureSetting, {
  right: 'none',
  run: ({ user }) => ({
    SecureSetting: {
      is_command_password: bit(user.usesCommandPassword),
      is_fingerprint_password: bit(user.usesFingerprint),
    },
  }),
})

export const saveSecureSetting = action(lockActions.SaveSecureSetting, {
  right: 'none',
  prepare: async (_, { login_command_password: digits }) => (digits ? hashSecret(digits) : undefined),
  run(caller, { is_command_password: usesCommandPassword, is_fingerprint_password: usesFingerprint }, newHash) {
    if (newHash && caller.user.usesCommandPassword) refuse('口令密码已开启，请通过“修改口令密码”更改')
    const commandPasswordHash = newHash ?? caller.user.commandPasswordHash
    if (usesCommandPassword ? !commandPasswordHash : usesFingerprint) refuse('请先设置口令密码')
    saveLock(
      caller,
      { usesCommandPassword, usesFingerprint, commandPasswordHash },
      `安全登录：口令密码${stateText(usesCommandPassword)}，指纹密码${stateText(usesFingerprint)}`,
    )
  },
})

export const checkCommandPassword = action(lockActions.CheckLoginCommandPassword, {
  right: 'none',
  prepare: (caller, request) => requireDigits(caller, request.login_command_password),
  run() {},
})

export const resetCommandPassword = action(lockActions.ResetLoginCommandPassword, {
  right: 'none',
  async prepare(caller, request) {
    await requireDigits(caller, request.old_login_command_password)
    return hashSecret(request.new_login_command_password)
  },
  run: (caller, _, commandPasswordHash) => saveLock(caller, { commandPasswordHash }, '修改口令密码'),
})
