/** The steps of the six digits: set and confirm them; verify them to unlock; or verify, reset and confirm again. */
import { computed, ref } from 'vue'
import { postHttp } from '@/app/core/http'
import { accepted } from '@/app/core/replies'
import { showToast } from '@/app/platform/feedback'
import { usePage } from '@/app/platform/page'
import { useOperation } from '@/app/ui/operation/use-operation'
import { COMMAND_PASSWORD_LENGTH, WRONG_COMMAND_PASSWORD } from '@/domain/passwords'
import { UserServiceUrl } from '@/domain/services'
import type { Refused } from '@/protocol/declare'
import { DIGITAL_TYPE, NO_LOCK, UNLOCK } from './lock'

const TIPS = {
  unlock: '请输入6位口令密码',
  set: '请设置6位口令密码',
  confirm: '请再次确认口令密码',
  verify: '请输入原6位口令密码',
  reset: '请设置新6位口令密码',
  resetConfirm: '请再次确认新口令密码',
}
type Step = keyof typeof TIPS

const FIRST_STEPS: Record<number, Step> = { [DIGITAL_TYPE.unlock]: 'unlock', [DIGITAL_TYPE.set]: 'set' }

/** Long enough to see the last dot appear. */
const PAUSE_MS = 200
const SAVING = { show: { refusal: 'toast', success: 'toast' }, changes: [], leave: true } as const

export function useCommandPassword(digitalType: number) {
  const page = usePage()
  const { run, busy } = useOperation()
  const step = ref(FIRST_STEPS[digitalType] ?? 'verify')
  const digits = ref('')
  const error = ref('')
  let setting = NO_LOCK
  let firstEntry = ''
  let oldPassword = ''

  void accepted(postHttp(UserServiceUrl, { action: 'GetSecureSetting' }), { tell: false }).then(
    (reply) => (setting = reply?.SecureSetting ?? setting),
  )

  function goTo(next: Step, problem = '') {
    step.value = next
    digits.value = ''
    error.value = problem
  }

  function askAgain(next: Step) {
    firstEntry = digits.value
    goTo(next)
  }

  const check = (entry: string, problem: string) => ({
    request: () => postHttp(UserServiceUrl, { action: 'CheckLoginCommandPassword', login_command_password: entry }),
    changes: [],
    onRefused({ ReturnMessage }: Refused) {
      goTo(step.value, problem)
      // Any other reason, such as a wait after too many tries, has to be told as well.
      return ReturnMessage === WRONG_COMMAND_PASSWORD
    },
  })

  const save = (entry: string) =>
    postHttp(UserServiceUrl, {
      action: 'SaveSecureSetting',
      is_command_password: 1,
      login_command_password: entry,
      recharge_command_password: '',
      is_fingerprint_password: setting.is_fingerprint_password || 0,
    })

  const change = (entry: string) =>
    postHttp(UserServiceUrl, {
      action: 'ResetLoginCommandPassword',
      is_command_password: 1,
      old_login_command_password: oldPassword,
      new_login_command_password: entry,
    })

  const handlers: Record<Step, (entry: string) => unknown> = {
    unlock: (entry) =>
      run({
        ...check(entry, '密码验证失败，请重新输入密码'),
        onSuccess: () => showToast('验证成功', UNLOCK.after),
        leave: UNLOCK,
      }),
    set: () => askAgain('confirm'),
    confirm: (entry) =>
      entry === firstEntry
        ? run({ ...SAVING, request: () => save(entry), success: '设置成功' })
        : goTo('set', '两次输入的口令密码不一致，请重新设置'),
    verify: (entry) =>
      run({
        ...check(entry, '原口令密码错误，请重新输入原密码'),
        onSuccess() {
          oldPassword = entry
          goTo('reset')
        },
      }),
    reset: () => askAgain('resetConfirm'),
    resetConfirm: (entry) =>
      entry === firstEntry
        ? run({ ...SAVING, request: () => change(entry), success: '重置成功' })
        : goTo('reset', '两次输入的新口令密码不一致，请重新设置'),
  }

  const isComplete = () => digits.value.length === COMMAND_PASSWORD_LENGTH

  function type(digit: string) {
    if (busy.value || isComplete()) return
    digits.value += digit
    error.value = ''
    // The last digit may be deleted again during the pause.
    if (isComplete()) page.after(PAUSE_MS, () => isComplete() && handlers[step.value](digits.value))
  }

  function erase() {
    if (busy.value) return
    digits.value = digits.value.slice(0, -1)
    error.value = ''
  }

  return { tip: computed(() => TIPS[step.value]), typed: computed(() => digits.value.length), error, type, erase }
}
