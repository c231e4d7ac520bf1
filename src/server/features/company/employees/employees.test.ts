import { expect, test } from 'vitest'
import { EmployeeServiceUrl } from '@/domain/services'
import { now } from '@/server/db/clock'
import { employeeRecords } from '@/server/engines/access'
import { useTestServer } from '@/server/testing'

const server = useTestServer()
const list = { action: 'GetEmployeeList' } as const

test('the list follows its filters; a picker is open to all, but without leavers and phone numbers', async () => {
  const owner = await server.register()
  const clerk = await server.addMember(owner, { name: '文员', grants: {} })
  // Once in a role, and now in none.
  employeeRecords.insert(owner.book, {
    name: '司机',
    mobile: '13700000001',
    sex: '女',
    allowsLogin: true,
    createdAt: now(),
  })
  employeeRecords.insert(owner.book, { name: '前任', mobile: '13700000002', hasLeft: true, createdAt: now() })

  for (const [filter, expected] of [
    [{ is_selector: 1 }, '管理员,文员,司机'],
    [{ is_selector: 1, is_sub_account: 1 }, '管理员,文员'],
    [{ is_selector: 1, keyword: '137' }, ''],
    [{ keyword: '137' }, '司机,前任'],
    [{ is_allow_login: 0, status: 1 }, '司机'],
    [{ sex: 2 }, '司机'],
    [{ role_id: clerk.caller.role.id }, '文员'],
  ] as const) {
    const { EmployeeList } = await owner.ok(EmployeeServiceUrl, { ...list, ...filter })
    expect(EmployeeList.map((row) => row.real_name).join()).toBe(expected)
  }
  expect(await owner.ok(EmployeeServiceUrl, { ...list, pageSize: 1 })).toMatchObject({
    RecordCount: 4,
    allowLoginCount: 2,
  })

  await clerk.refused(EmployeeServiceUrl, list)
  const picked = await clerk.ok(EmployeeServiceUrl, { ...list, is_selector: 1, keyword: '管理' })
  expect(picked.EmployeeList).toMatchObject([{ id: owner.employeeId, sub_account_id: owner.userId, mobile: '' }])
})
