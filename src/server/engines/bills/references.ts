/** A bill may point only at records of its own book, each of the right sort. */
import { and, eq, isNull, type SQL } from 'drizzle-orm'
import { keysOf } from '@/domain/records'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import { employees } from '@/server/db/tables/access'
import { accounts, categories, counterparties, departments, feeRules, projects } from '@/server/db/tables/master-data'
import type { BillFacts } from './draft'
import { kindOf } from './kinds'

const REFERENCES = {
  accountId: { name: '支付账户', table: accounts },
  feeRuleId: { name: '手续费类型', table: feeRules },
  subjectId: { name: '科目', table: categories },
  subSubjectId: { name: '二级科目', table: categories },
  counterpartyId: { name: '来往单位', table: counterparties },
  projectId: { name: '项目', table: projects },
  departmentId: { name: '部门', table: departments },
  handlerId: { name: '经手人', table: employees },
  employeeId: { name: '员工', table: employees },
  shareholderId: { name: '股东', table: categories },
}

export function checkReferences(book: Book, bill: BillFacts): void {
  const { subjects } = kindOf(bill.flowType)
  const sorts: Partial<Record<keyof typeof REFERENCES, SQL>> = {
    subjectId: and(subjects && eq(categories.kind, subjects), isNull(categories.parentId)),
    subSubjectId: eq(categories.parentId, bill.subjectId ?? 0),
    shareholderId: eq(categories.kind, 'shareholder'),
  }
  for (const field of keysOf(REFERENCES)) {
    const id = bill[field]
    if (id === null) continue
    const { name, table } = REFERENCES[field]
    const found = book.db
      .select({ id: table.id })
      .from(table)
      .where(and(eq(table.id, id), eq(table.bookId, book.id), sorts[field]))
      .get()
    if (!found) refuse(`${name}不存在`)
  }
}
