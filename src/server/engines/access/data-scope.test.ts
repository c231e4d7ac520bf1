import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { beforeAll, expect, test } from 'vitest'
import type { DataRule } from '@/domain/data-rights'
import { departmentRecords } from '@/server/db/master-records'
import { responsibilities } from '@/server/db/tables/access'
import { useTestServer, type Member } from '@/server/testing'
import { dataScope, employeeRecords, roleRecords, type OwnerColumns } from '.'

const papers = sqliteTable('papers', {
  name: text(),
  creatorId: integer(),
  handlerId: integer(),
  departmentId: integer(),
  projectId: integer(),
  counterpartyId: integer(),
})

const server = useTestServer()
let clerk: Member

beforeAll(async () => {
  const owner = await server.register()
  const { book } = owner
  const colleague = await server.addMember(owner)
  clerk = await server.addMember(owner, { grants: {} })
  const department = departmentRecords.insert(book, { name: '销售部' })
  for (const { employeeId } of [clerk, colleague])
    employeeRecords.update(book, { id: employeeId }, { departmentId: department.id })

  const duty = { bookId: book.id, employeeId: clerk.employeeId }
  server.db
    .insert(responsibilities)
    .values([
      { ...duty, kind: 'department', targetId: 1 },
      { ...duty, kind: 'project', targetId: 2 },
      { ...duty, kind: 'counterparty', targetId: 3 },
      { ...duty, employeeId: colleague.employeeId, kind: 'project', targetId: 1 },
    ])
    .run()
  server.db.$client.exec(
    'create table papers (name, creator_id, handler_id, department_id, project_id, counterparty_id)',
  )
  server.db
    .insert(papers)
    .values([
      { name: 'own', creatorId: clerk.userId },
      { name: 'colleague', creatorId: colleague.userId },
      { name: 'handled', handlerId: clerk.employeeId },
      { name: 'department', departmentId: 1 },
      { name: 'project', projectId: 2 },
      { name: 'counterparty', counterpartyId: 3 },
      {
        name: 'other',
        creatorId: owner.userId,
        handlerId: owner.employeeId,
        departmentId: 3,
        projectId: 1,
        counterpartyId: 2,
      },
    ])
    .run()
})

function seenWith(income: DataRule[] | undefined, columns: OwnerColumns = papers) {
  roleRecords.update(clerk.book, clerk.caller.role, { dataRights: { income, expenditure: [] } })
  return server.db
    .select()
    .from(papers)
    .where(dataScope(clerk.caller, 'income', columns))
    .all()
    .map(({ name }) => name)
}

test.each<[DataRule[], string[]]>([
  [[], []],
  [['enter_self_ctrl'], ['own']],
  [['enter_department_ctrl'], ['own', 'colleague']],
  [['responsible_department_ctrl'], ['department']],
  [['responsible_project_ctrl'], ['project']],
  [
    ['responsible_company_ctrl', 'sponsor_self_ctrl'],
    ['handled', 'counterparty'],
  ],
])('the rules %j show %j', (rules, names) => {
  expect(seenWith(rules)).toEqual(names)
})

test('an area without rules is seen in full', () => {
  expect(seenWith(undefined)).toHaveLength(7)
})

test('a rule about a column that the table lacks opens nothing', () => {
  expect(seenWith(['sponsor_self_ctrl'], { creatorId: papers.creatorId })).toEqual([])
})
