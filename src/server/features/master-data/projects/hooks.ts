import { ATTACHMENT_KIND } from '@/domain/attachments'
import { projects } from '@/server/db/tables/master-data'
import { attachmentGuards } from '@/server/engines/attachments'
import { clearsTable } from '@/server/engines/book-data'
import { projectScope } from './projects'

export default [
  attachmentGuards.add({ kind: ATTACHMENT_KIND.Project, table: projects, visible: projectScope }),
  clearsTable('records', '项目', projects),
]
