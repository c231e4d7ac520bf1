import { projects } from '@/server/db/tables/master-data'
import { clearsTable } from '@/server/engines/book-data'

export default [clearsTable('records', '项目', projects)]
