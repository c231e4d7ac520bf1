/** Going over to another book or company. */
import { enterBook } from '@/app/core/user-change'
import type { Emission, Leave, Operation } from '@/app/ui/operation/use-operation'
import type { Success } from '@/protocol/declare'
import type { UserInfo } from '@/protocol/identity/sign-in'

type Entered = Success<{ UserInfo: UserInfo }>
type Reason = 'change_book' | 'change_company' | 'clear_book'

/** The home tab fetches the settings that other pages read, so it does not wait until it is seen. */
export function reloadHome(return_type: Reason): Emission[] {
  return [['Home_Page_Refresh', { return_type }]]
}

export function switching(reason: Reason, leave: Leave, request: Operation<Entered>['request']): Operation<Entered> {
  return {
    request,
    isSwitch: true,
    success: '切换成功',
    show: { refusal: 'toast' },
    onSuccess: (reply) => enterBook(reply.UserInfo),
    changes: [],
    emits: reloadHome(reason),
    leave,
  }
}
