import { expect, test, vi } from 'vitest'
import { UserServiceUrl } from '@/domain/services'
import { bookRecords } from '@/server/db/book'
import { departments } from '@/server/db/tables/master-data'
import { saveBookSettings, saveUserDefaults, settingChanged } from '@/server/engines/settings'
import { useTestServer, type Member } from '@/server/testing'

const server = useTestServer()

const userSettingOf = async (member: Member) =>
  (await member.ok(UserServiceUrl, { action: 'GetUserSetting' })).UserSetting

test('saves merge, and all three views show them', async () => {
  const owner = await server.register()
  saveBookSettings(owner.book, { product_decimal_point: 4 })
  saveBookSettings(owner.book, { amount_thounsand_symbol: 1, product_decimal_point: undefined })
  const { BookSetting } = await owner.ok(UserServiceUrl, { action: 'GetBookSetting' })
  const { CompanyInfo } = await owner.ok(UserServiceUrl, { action: 'GetCompanyInfo' })

  expect(Object.keys(BookSetting)).toHaveLength(90)
  for (const view of [BookSetting, CompanyInfo, await userSettingOf(owner)]) {
    expect(view).toMatchObject({ product_decimal_point: 4, amount_thounsand_symbol: 1, sales_minus: 2 })
  }
})

test('a hook runs only when its setting takes a different value', async () => {
  const { book } = await server.register()
  const run = vi.fn()
  settingChanged.add({ key: 'is_multi_currency', run })()
  for (const is_multi_currency of [0, 1, 1, undefined] as const) saveBookSettings(book, { is_multi_currency })

  expect(run).toHaveBeenCalledTimes(1)
})

test("a default is its user's alone, and follows its record", async () => {
  const owner = await server.register()
  const records = bookRecords(departments, '部门')
  const department = records.insert(owner.book, { name: '销售部' })
  saveUserDefaults(owner.caller, { department_id: department.id })
  records.update(owner.book, department, { name: '市场部' })

  expect(await userSettingOf(owner)).toMatchObject({ department_id: department.id, department_name: '市场部' })
  expect(await userSettingOf(await server.addMember(owner))).toMatchObject({ department_id: 0 })
  records.remove(owner.book, department)
  expect(await userSettingOf(owner)).toMatchObject({ department_id: 0, department_name: '' })
})

test('a save takes only known values, and only the lone currency switch needs no right to configure', async () => {
  const owner = await server.register()
  const cashier = await server.addMember(owner, { grants: { payment_account: ['show'] } })
  const save = { action: 'SaveBookSetting' } as const
  await owner.ok(UserServiceUrl, { ...save, sales_minus: '1', commission_rule: '[{"price":"100","ratio":2}]' })
  await cashier.ok(UserServiceUrl, { ...save, is_multi_currency: '1' })
  await cashier.refused(UserServiceUrl, { ...save, is_multi_currency: 0, sales_minus: 2 })
  await owner.refused(UserServiceUrl, { ...save, sales_minus: 0 })
  await owner.refused(UserServiceUrl, { ...save, duplicate_bill_judgment: '[8]' })

  expect(await userSettingOf(owner)).toMatchObject({
    is_multi_currency: 1,
    sales_minus: 1,
    commission_rule: '[{"price":"100","ratio":"2"}]',
  })
})
