import { clearsTable } from '@/server/engines/book-data'
import { customFields } from '@/server/engines/custom-fields'

export default [clearsTable('settings', '自定义属性', customFields)]
