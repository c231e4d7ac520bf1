import { expect, test } from 'vitest'
import { today } from '@/domain/dates'
import { CategoryServiceUrl, CustomerServiceUrl, FinanceServiceUrl } from '@/domain/services'
import type { Grants } from '@/server/db/tables/access'
import { counterpartyRecords } from '@/server/db/master-records'
import type { Member } from '@/server/demo'
import { useTestServer } from '@/server/testing'

const server = useTestServer()

async function firstOf(member: Member, category_type: string) {
  const { CategoryList } = await member.ok(CategoryServiceUrl, { action: 'GetCategoryList', category_type })
  return CategoryList[0]?.id ?? 0
}

async function setUp() {
  const owner = await server.register()
  return { owner, save: { action: 'SaveCustomer', customer_type: await firstOf(owner, 'customertype') } as const }
}

test('a save changes only what it carries', async () => {
  const { owner, save } = await setUp()
  const address = {
    consignee: '张三',
    mobile: '139',
    address: '文三路',
    area_name_arr: ['浙江省'],
    area_code_arr: ['330000'],
  }
  const { customerId } = await owner.ok(CustomerServiceUrl, {
    ...save,
    customer_name: '甲公司',
    status: 2,
    receivable_account_period_rule1: 30,
    receivable_postpone_non_working_days: 0,
    address_list: JSON.stringify([address]),
  })
  await owner.ok(CustomerServiceUrl, { ...save, customerId, customer_name: '甲公司', mobile: '137' })
  expect(counterpartyRecords.get(owner.book, customerId)).toMatchObject({
    mobile: '137',
    isHidden: true,
    receivablePeriod: { days: 30, postponesNonWorkingDays: false },
    deliveryAddresses: [address],
  })
})

test('two that have come to share a name can be edited, but no third gets it', async () => {
  const { owner, save } = await setUp()
  const first = await owner.ok(CustomerServiceUrl, { ...save, customer_name: '甲（集团）公司' })
  const { customerId } = await owner.ok(CustomerServiceUrl, { ...save, customer_name: '乙公司' })
  for (const customer_name of ['甲（集团）公司', '甲(集团)公司'])
    expect(await owner.refused(CustomerServiceUrl, { ...save, customerId, customer_name })).toContain('已存在')
  counterpartyRecords.update(owner.book, { id: first.customerId }, { name: '乙公司' })
  await owner.ok(CustomerServiceUrl, { ...save, customerId, customer_name: '乙公司', mobile: '137' })
  expect(await owner.refused(CustomerServiceUrl, { ...save, customer_name: '乙公司' })).toContain('已存在')
})

test('the lists follow their filters, the hidden status and the data rights', async () => {
  const { owner, save } = await setUp()
  const keeper = await server.addMember(owner, {
    grants: {},
    dataRights: { counterparty: ['responsible_company_ctrl'] },
  })
  const group = await owner.ok(CategoryServiceUrl, {
    action: 'SaveCategory',
    category_type: 'customergroup',
    category_name: '外地',
  })
  await owner.ok(CustomerServiceUrl, { ...save, customer_name: '甲', employee_ids: `[${keeper.employeeId}]` })
  await owner.ok(CustomerServiceUrl, { ...save, customer_name: '乙', category_id: group.category_id, sort_id: 1 })
  await owner.ok(CustomerServiceUrl, { ...save, customer_name: '丙', status: 2 })
  const names = (reply: { CustomerList: { customer_name: string }[] }) =>
    reply.CustomerList.map((row) => row.customer_name).join()

  for (const [filter, expected] of [
    [{ status: 99 }, '乙,甲,丙'],
    [{ status: 2 }, '丙'],
    [{ category_id: group.category_id }, '乙'],
    [{ keyword: '甲' }, '甲'],
    [{ pageIndex: 2, pageSize: 2 }, '丙'],
  ] as const) {
    expect(names(await owner.ok(CustomerServiceUrl, { action: 'GetCustomerList', ...filter }))).toBe(expected)
  }
  expect(names(await owner.ok(FinanceServiceUrl, { action: 'GetCustomerList', is_selector: 1 }))).toBe('乙,甲')
  expect(names(await keeper.ok(FinanceServiceUrl, { action: 'GetCustomerList', is_selector: 1 }))).toBe('甲')
})

test('the picker shows the open balance of the kind asked for, and of an offset the smaller side', async () => {
  const { owner, save } = await setUp()
  const { customerId: id } = await owner.ok(CustomerServiceUrl, { ...save, customer_name: '甲公司' })
  const onAccount = { payee_id: id, date: today(), is_receivablepayable: 1 }
  await owner.ok(FinanceServiceUrl, {
    action: 'SaveIncome',
    ...onAccount,
    amount: 800,
    category_id: await firstOf(owner, 'incometype'),
  })
  await owner.ok(FinanceServiceUrl, {
    action: 'SaveExpenditure',
    ...onAccount,
    amount: 300,
    category_id: await firstOf(owner, 'expendituretype'),
  })

  for (const [add_type, balance, bill_count] of [
    ['receive_debt', '800.00', 1],
    ['pay_debt', '300.00', 1],
    ['receivable_hg_payable', '300.00', 1],
    ['pettycash_hg_payable', '0.00', 0],
    ['pre_receive', '0.00', 0],
  ] as const) {
    const { CustomerList } = await owner.ok(FinanceServiceUrl, { action: 'GetCustomerList', id, add_type })
    expect(CustomerList, add_type).toMatchObject([{ balance, bill_count }])
  }
})

test('a balance is told to who sees its items, or may write them off in a bill or an order', async () => {
  const { owner, save } = await setUp()
  const { customerId: id } = await owner.ok(CustomerServiceUrl, { ...save, customer_name: '甲公司' })
  const told = async (grants: Grants) => {
    const member = await server.addMember(owner, { grants })
    const kinds = ['receive_debt', 'pay_debt', 'receivable_hg_payable', 'refund_pre_receive_consume', 'lend'] as const
    const replies = kinds.map((add_type) =>
      member.ok(FinanceServiceUrl, { action: 'GetCustomerList', is_selector: 1, id, add_type }),
    )
    const rows = (await Promise.all(replies)).flatMap(({ CustomerList }) => CustomerList)
    return kinds.filter((_, index) => rows[index]?.balance === '0.00' && rows[index].balance_toaudit === '0.00')
  }

  expect(await told({ customer_list: ['show', 'view'] })).toEqual([])
  expect(await told({ receivable_list: ['view'], payable_list: ['add'] })).toEqual([
    'receive_debt',
    'pay_debt',
    'receivable_hg_payable',
  ])
  expect(await told({ income_list: ['add'] })).toEqual(['receive_debt'])
  expect(await told({ stock_sale_list: ['payment'] })).toEqual(['refund_pre_receive_consume'])
})
