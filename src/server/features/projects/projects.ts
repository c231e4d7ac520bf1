import { bookRecords, type Condition } from '@/server/db/book'
import { projects } from '@/server/db/tables/master-data'
import { dataScope, type Caller } from '@/server/engines/access'

export const projectRecords = bookRecords(projects, '项目')

export function projectScope(caller: Caller): Condition {
  return dataScope(caller, 'project', { creatorId: projects.creatorId, projectId: projects.id })
}
