/** An employee's three lists of what they are responsible for, which the data rights of their role may refer to. */
import { eq, sql } from 'drizzle-orm'
import { keysOf, recordOf } from '@/domain/records'
import type { ResponsibilityLists } from '@/protocol/company/employees'
import { bookRecords, inBook, type Book, type BookTable } from '@/server/db/book'
import { responsibilities, type Employee } from '@/server/db/tables/access'
import { counterparties, departments, projects } from '@/server/db/tables/master-data'

const LISTS = {
  payee_data: { kind: 'counterparty', table: counterparties, noun: '来往单位' },
  project_data: { kind: 'project', table: projects, noun: '项目' },
  department_data: { kind: 'department', table: departments, noun: '部门' },
} as const

type PostedLists = Record<keyof ResponsibilityLists, number[]>

const heldBy = (book: Book, { id }: Employee) => inBook(book, responsibilities, eq(responsibilities.employeeId, id))

/** Each in the order in which it was entered. */
export function responsibilitiesOf(book: Book, employee: Employee): ResponsibilityLists {
  return recordOf(keysOf(LISTS), (list) => {
    const { table } = LISTS[list]
    return book.db
      .select({ data_id: table.id, data_name: table.name })
      .from(responsibilities)
      .innerJoin(table, eq(table.id, responsibilities.targetId))
      .where(heldBy(book, employee))
      .orderBy(sql`${responsibilities}.rowid`)
      .all()
  })
}

export function addsResponsibilities(book: Book, employee: Employee, posted: PostedLists): boolean {
  const held = responsibilitiesOf(book, employee)
  return keysOf(LISTS).some((list) => posted[list].some((id) => !held[list].some(({ data_id }) => data_id === id)))
}

export function saveResponsibilities(book: Book, employee: Employee, posted: PostedLists) {
  book.db.delete(responsibilities).where(heldBy(book, employee)).run()
  for (const list of keysOf(LISTS)) {
    const { kind, table, noun } = LISTS[list]
    bookRecords<BookTable>(table, noun).getMany(book, posted[list])
    for (const targetId of posted[list])
      book.db.insert(responsibilities).values({ bookId: book.id, employeeId: employee.id, kind, targetId }).run()
  }
}
