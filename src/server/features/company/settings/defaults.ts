import { eq } from 'drizzle-orm'
import type { UserDefaults } from '@/domain/settings'
import { accountRecords, categoryRecords, departmentRecords, projectRecords } from '@/server/db/master-records'
import { categories } from '@/server/db/tables/master-data'
import { employeeRecords, type Caller } from '@/server/engines/access'
import { ofKind } from '@/server/features/master-data/categories'

/** Refuses a default that is no record of the book, and a subject of the wrong side or under another parent. */
export function checkDefaults({ book }: Caller, defaults: Partial<UserDefaults>) {
  accountRecords.getOptional(book, defaults.paytype_id)
  employeeRecords.getOptional(book, defaults.sponsor_id)
  projectRecords.getOptional(book, defaults.project_id)
  departmentRecords.getOptional(book, defaults.department_id)
  for (const side of ['income', 'expenditure'] as const) {
    const subjectId = defaults[`${side}_category_id`] ?? 0
    categoryRecords.getOptional(book, subjectId, ofKind(`${side}type`))
    categoryRecords.getOptional(book, defaults[`${side}_category_id2`], eq(categories.parentId, subjectId))
  }
}
