/** A bill may point only at records of its own book, each of the right sort. */
import { and, eq, isNull, sql, type SQL } from 'drizzle-orm'
import { keysOf, recordOf } from '@/domain/records'
import type { Book } from '@/server/db/book'
import { perDatabase } from '@/server/db/connection'
import { refuse } from '@/server/db/refusal'
import { bound } from '@/server/db/statements'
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

const SORTS: Partial<Record<keyof typeof REFERENCES, SQL>> = {
  subjectId: and(
    eq(categories.kind, sql`coalesce(${bound('subjects')}, ${categories.kind})`),
    isNull(categories.parentId),
  ),
  subSubjectId: eq(categories.parentId, bound('subjectId')),
  shareholderId: eq(categories.kind, 'shareholder'),
}

/** Runs for every reference of every bill that is saved, so each lookup is prepared once. */
const lookups = perDatabase((db) =>
  recordOf(keysOf(REFERENCES), (field) => {
    const { table } = REFERENCES[field]
    return db
      .select({ id: table.id })
      .from(table)
      .where(and(eq(table.id, bound('id')), eq(table.bookId, bound('bookId')), SORTS[field]))
      .prepare()
  }),
)

export function checkReferences(book: Book, bill: BillFacts): void {
  const context = { bookId: book.id, subjects: kindOf(bill.flowType).subjects ?? null, subjectId: bill.subjectId }
  for (const field of keysOf(REFERENCES)) {
    const id = bill[field]
    if (id !== null && !lookups(book.db)[field].get({ id, ...context })) refuse(`${REFERENCES[field].name}不存在`)
  }
}
