/** Going over to another book or company. */
import { enterBook } from '@/app/core/user-change'
import type { Notice } from '@/app/ui/operation/notices'
import type { Operation } from '@/app/ui/operation/use-operation'
import type { Success } from '@/protocol/declare'
import type { UserInfo } from '@/protocol/identity/sign-in'

type Entered = Success<{ UserInfo: UserInfo }>
type Reason = 'change_book' | 'change_company' | 'clear_book'

const TAB_EVENTS = ['Home_Page_Refresh', 'Income_Page_Refresh', 'Spend_Page_Refresh', 'Flow_Page_Refresh'] as const

export function reloadTabs(return_type: Reason): Notice[] {
  return TAB_EVENTS.map((event) => [event, { return_type }])
}

/** `pages` is how far the tab that opened the book list lies beneath. */
export function switching(reason: Reason, pages: number, request: Operation<Entered>['request']): Operation<Entered> {
  return {
    request,
    success: '切换成功',
    show: { refusal: 'toast' },
    onSuccess: (reply) => enterBook(reply.UserInfo),
    emits: reloadTabs(reason),
    leave: { after: 2000, pages },
  }
}
