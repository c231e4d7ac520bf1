import { counterpartyRecords, departmentRecords, projectRecords } from '@/server/db/master-records'
import type { Book } from '@/server/db/book'
import { employeeRecords } from '@/server/engines/access'

/** What a report is narrowed to. Both ends of the period are included; what is not given narrows nothing. */
export interface Criteria {
  start?: string | null
  end?: string | null
  projectId?: number
  departmentId?: number
  counterpartyId?: number
  /** An employee. */
  handlerId?: number
}

type Filters = Partial<
  Record<'start_time' | 'end_time', string | null> &
    Record<'project_id' | 'department_id' | 'payee_id' | 'employee_id', number | null>
>

/** Refuses a record that the book does not have: a report of zeros would look like an answer. */
export function criteriaOf(book: Book, filters: Filters): Criteria {
  return {
    start: filters.start_time,
    end: filters.end_time,
    projectId: projectRecords.getOptional(book, filters.project_id)?.id,
    departmentId: departmentRecords.getOptional(book, filters.department_id)?.id,
    counterpartyId: counterpartyRecords.getOptional(book, filters.payee_id)?.id,
    handlerId: employeeRecords.getOptional(book, filters.employee_id)?.id,
  }
}
