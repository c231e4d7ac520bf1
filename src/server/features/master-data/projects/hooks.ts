import { ATTACHMENT_KIND } from '@/domain/attachments'
import { projectRecords } from '@/server/db/master-records'
import { projects } from '@/server/db/tables/master-data'
import { can } from '@/server/engines/access'
import { attachmentGuards } from '@/server/engines/attachments'
import { clearsTable } from '@/server/engines/book-data'
import { recordGuards } from '@/server/engines/record-access'
import { MAY_READ_PROJECT, projectScope } from './projects'

export default [
  attachmentGuards.add({ kind: ATTACHMENT_KIND.Project, table: projects, visible: projectScope }),
  recordGuards.add((caller, id) => {
    if (!projectRecords.find(caller.book, id)) return undefined
    const isInReach = projectRecords.find(caller.book, id, projectScope(caller)) !== undefined
    return { id, isVisible: isInReach && MAY_READ_PROJECT.some((right) => can(caller, ...right)) }
  }),
  clearsTable('records', '项目', projects),
]
