import { expect, test, vi } from 'vitest'
import { FinanceServiceUrl, ProjectServiceUrl, UserServiceUrl } from '@/domain/services'
import { departmentRecords } from '@/server/db/master-records'
import { createBook } from '@/server/engines/access'
import { goodsSharing, saveBookSettings, saveUserDefaults, settingChanged } from '@/server/engines/settings'
import { useTestServer, type Member } from '@/server/testing'
import { openBooks } from '@/server/testing/books'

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
  const records = departmentRecords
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

test('defaults are saved in part, cleared by a blank or 0, and must be fitting records', async () => {
  const { owner, bank, project, subject } = await openBooks(server)
  const save = { action: 'SaveUserSetting' } as const
  await owner.ok(UserServiceUrl, { ...save, paytype_id: bank, paytype_name: '别的', project_id: project })
  await owner.ok(UserServiceUrl, { ...save, project_id: '', is_date_today: 0 })
  await owner.refused(UserServiceUrl, { ...save, paytype_id: 0, income_category_id: subject('采购支出') })
  await owner.refused(UserServiceUrl, { ...save, income_category_id2: subject('销售收入') })

  expect(await userSettingOf(owner)).toMatchObject({ paytype_name: '银行', project_id: 0, is_date_today: 0 })
})

test('a hidden account and a disabled project stop being defaults', async () => {
  const { owner, bank, project } = await openBooks(server)
  await owner.ok(UserServiceUrl, { action: 'SaveUserSetting', paytype_id: bank, project_id: project })
  await owner.ok(FinanceServiceUrl, { action: 'SavePayType', id: bank, paytype_name: '银行', status: 2 })
  await owner.ok(ProjectServiceUrl, {
    action: 'SaveProject',
    projectId: project,
    project_name: '旧项目',
    is_enabled: 0,
  })

  expect(await userSettingOf(owner)).toMatchObject({ paytype_id: 0, paytype_name: '', project_id: 0 })
})

test('goods are shared by the giving book alone, within its company, and both books see the link', async () => {
  const giver = await server.register()
  const { companyId } = giver.book
  const branch = createBook(server.db, { user: giver.caller.user, name: '老板' }, { companyId, name: '分店' })
  const receiver = { book_id: branch.id }
  const save = { action: 'SaveBookSetting' } as const
  const listOf = (id: number) => JSON.stringify([{ id, book_name: '' }])
  const saveAsReceiver = async (fields: object) =>
    (await giver.send(UserServiceUrl, { ...receiver, ...save, ...fields })).ReturnValue
  const taking = { product_share_zt_list_1: listOf(giver.book.id), product_zt: giver.book.id }

  expect(await saveAsReceiver(taking)).toBe('false')
  for (const { book } of [giver, await server.register()])
    await giver.refused(UserServiceUrl, { ...save, product_share_zt_list_2: listOf(book.id) })
  await giver.ok(UserServiceUrl, { ...save, product_share_zt_list_2: listOf(branch.id) })
  expect(await saveAsReceiver(taking)).toBe('true')
  expect(goodsSharing(branch).product_zt).toBe(giver.book.id)
  expect((await userSettingOf(giver)).product_share_zt_list_2).toEqual([{ id: branch.id, book_name: '分店' }])

  await saveAsReceiver({ product_share_zt_list_1: '[]', product_zt: '' })
  expect((await userSettingOf(giver)).product_share_zt_list_2).toEqual([])
})
