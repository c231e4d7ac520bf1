import { bookRecords } from '@/server/db/book'
import { departments } from '@/server/db/tables/master-data'

export const departmentRecords = bookRecords(departments, '部门')
