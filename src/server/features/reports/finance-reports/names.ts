/** What the rows of a report are called. */
import { m_getCategory } from '@/domain/values'
import { inBook, type Book } from '@/server/db/book'
import { categoryRecords } from '@/server/db/master-records'
import { employees } from '@/server/db/tables/access'
import { categories, counterparties, projects, type Category } from '@/server/db/tables/master-data'

const OWNERS = {
  subjectId: { table: categories, nobody: '未分类' },
  handlerId: { table: employees, nobody: '未指定经手人' },
  counterpartyId: { table: counterparties, nobody: '无来往单位' },
  projectId: { table: projects, nobody: '未关联项目' },
}

export type Owner = keyof typeof OWNERS

export const nameOfNobody = (owner: Owner) => OWNERS[owner].nobody

/** Hidden records and staff who have left keep their names. */
export function namesOf(book: Book, owner: Owner): (id: number | null | undefined) => string {
  const { table, nobody } = OWNERS[owner]
  const records = book.db.select({ id: table.id, name: table.name }).from(table).where(inBook(book, table)).all()
  const names = new Map<unknown, string>(records.map(({ id, name }) => [id, name]))
  return (id) => names.get(id) ?? nobody
}

/** Names a subject of either level, the second as "销售收入/门店零售". */
export function subjectPathsOf(book: Book): (id: number | null) => string {
  const records = new Map<unknown, Category>(categoryRecords.all(book).map((record) => [record.id, record]))
  return (id) => {
    const subject = records.get(id)
    if (!subject) return nameOfNobody('subjectId')
    return subject.parentId ? m_getCategory(records.get(subject.parentId)?.name, subject.name) : subject.name
  }
}
