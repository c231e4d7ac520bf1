import { and } from 'drizzle-orm'
import type { CancellationType } from '@/domain/codes'
import { OPEN_ITEM_KINDS } from '@/domain/open-item-kinds'
import type { Right } from '@/domain/permissions'
import type { Condition } from '@/server/db/book'
import { listRights, type Caller } from '@/server/engines/access'
import { billScope } from '@/server/engines/bills'
import { countedItems } from '@/server/engines/open-items'

export function rightsToList(kind: CancellationType): Right[] {
  return listRights(OPEN_ITEM_KINDS[kind].module)
}

export function visibleItems(caller: Caller, kind: CancellationType): Condition {
  return and(countedItems(caller.book, kind), billScope(caller, [OPEN_ITEM_KINDS[kind].flowType]))
}
