/** Everything that waits for a user, by group. The to-do hub lists the groups and the home page shows their sum. */
import { TODO_GROUP, type TodoGroupId } from '@/domain/audit'
import type { TodoGroup } from '@/protocol/company/audit'
import type { Caller } from '../access'
import { defineHook } from '../hooks'
import { unreadNoticeCount } from '../notices'
import { todoCount } from './inbox'

interface TodoCounter {
  id: TodoGroupId
  name: string
  /** Undefined leaves the group out, as for a user who may not open its page. */
  count(caller: Caller): number | undefined
}

/** For the groups that features own, such as the overdue receivables. */
export const todoCounters = defineHook<TodoCounter>()

const OWN_COUNTERS: TodoCounter[] = [
  { id: TODO_GROUP.Audits, name: '待审核', count: todoCount },
  { id: TODO_GROUP.Notices, name: '未读通知', count: unreadNoticeCount },
]

export function todoGroups(caller: Caller): TodoGroup[] {
  return [...OWN_COUNTERS, ...todoCounters.entries()]
    .sort((a, b) => a.id - b.id)
    .flatMap(({ id, name, count }) => {
      const todo_count = count(caller)
      return todo_count === undefined ? [] : [{ nav_id: id, nav_name: name, todo_count }]
    })
}
