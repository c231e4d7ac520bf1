import { feeRules } from '@/server/db/tables/master-data'
import { clearsTable } from '@/server/engines/book-data'

export default [clearsTable('records', '手续费类型', feeRules)]
