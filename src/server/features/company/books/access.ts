import type { ActionKey } from '@/domain/permissions'
import { refuse } from '@/server/db/refusal'
import { membershipIn, requireRight, type Caller } from '@/server/engines/access'

/** The caller as a member of another book of this company. Roles differ by book, so the right must be held there. */
export function managerOf(caller: Caller, bookId: number, action: ActionKey): Caller {
  const membership = membershipIn(caller.db, caller.user.id, bookId)
  if (membership.company.id !== caller.company.id) refuse('该账套不属于当前公司')
  requireRight(membership, 'book_list', action)
  return { ...caller, ...membership }
}
