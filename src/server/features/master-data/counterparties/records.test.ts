import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { M_FLOW_TYPE } from '@/domain/codes'
import { VISIBILITY } from '@/domain/master-data'
import { CustomerServiceUrl, FinanceServiceUrl } from '@/domain/services'
import { bookRecords } from '@/server/db/book'
import { itemChanges } from '@/server/db/tables/open-items'
import { auditCases } from '@/server/engines/audit/tables'
import { useTestServer, type Member } from '@/server/testing'
import { openBooks } from '@/server/testing/books'

const server = useTestServer()

const infoOf = async (by: Member, customerId: number) =>
  (await by.ok(CustomerServiceUrl, { action: 'GetCustomerInfo', customerId })).CustomerInfo

const addressOf = (consignee: string) => ({
  consignee,
  mobile: '13900000000',
  address: '文三路1号',
  area_name_arr: ['浙江省', '杭州市', '西湖区'],
  area_code_arr: ['330000', '330100', '330106'],
})

test('a record comes back as it was saved', async () => {
  const { owner, subject } = await openBooks(server)
  const colleague = await server.addMember(owner, { grants: {} })
  const staff = [colleague.employeeId, owner.employeeId]
  const fields = {
    customer_name: '丙公司',
    customer_type: subject('供应商'),
    sale_price_type: 3,
    status: 2,
    receivable_account_period_rule: 2,
    receivable_account_period_rule1: '',
    receivable_account_period_rule2: '25',
    receivable_account_period_min: '10',
    receivable_postpone_non_working_days: 0,
    receivable_excess_warning: '5000.50',
    payable_account_period_rule1: '0',
    payable_excess_warning: '',
    tax_number: '91330100',
  } as const
  const lists = { employee_ids: JSON.stringify(staff), address_list: JSON.stringify([addressOf('张三')]) }
  const { customerId } = await owner.ok(CustomerServiceUrl, { action: 'SaveCustomer', ...fields, ...lists })
  expect(await infoOf(owner, customerId)).toMatchObject({
    ...fields,
    customer_type_name: '供应商',
    employee_ids: staff.map((id) => ({ id })),
    address_list: [addressOf('张三')],
  })
})

test('a merge hands everything to the target, and a counterparty with bills goes no other way', async () => {
  const books = await openBooks(server)
  const { owner, customer: target, otherCustomer: source } = books
  const save = (customerId: number, customer_name: string, staff: number[], consignees: string[]) =>
    owner.ok(CustomerServiceUrl, {
      action: 'SaveCustomer',
      customerId,
      customer_name,
      customer_type: books.subject('客户'),
      employee_ids: JSON.stringify(staff),
      address_list: JSON.stringify(consignees.map(addressOf)),
    })
  await save(target, '甲公司', [], ['张三'])
  await save(source, '乙公司', [owner.employeeId], ['张三', '李四'])
  await books.receivable(300)
  const debt = await books.receivable(200, { payee_id: source })
  await books.requireAudit(M_FLOW_TYPE.Expenditure)
  const waiting = await books.spend({ payee_id: source })

  const merge = (to_customer_id: number) => ({ action: 'MergeCustomer', customer_id: source, to_customer_id }) as const
  expect(await owner.refused(CustomerServiceUrl, { action: 'DeleteCustomer', customerId: source })).toMatch('已有账单')
  expect(await owner.refused(CustomerServiceUrl, merge(source))).toMatch('本身')
  await owner.ok(CustomerServiceUrl, merge(target))

  const { CustomerList } = await owner.ok(FinanceServiceUrl, { action: 'GetCustomerList', add_type: 'receive' })
  expect(CustomerList).toMatchObject([{ id: target, balance: '500.00' }])
  expect((await books.info(debt)).payee_name).toBe('甲公司')
  expect(bookRecords(auditCases, '').get(owner.book, waiting).counterpartyId).toBe(target)
  const history = bookRecords(itemChanges, '').all(owner.book, eq(itemChanges.counterpartyId, target))
  expect(history.map(({ balance }) => balance)).toEqual([300_00, 500_00])
  expect(await infoOf(owner, target)).toMatchObject({
    employee_ids: [{ id: owner.employeeId }],
    address_list: [addressOf('张三'), addressOf('李四')],
  })
})

test("a name that is taken out of the user's sight is refused with the reason", async () => {
  const { owner, subject } = await openBooks(server)
  const clerk = await server.addMember(owner, {
    grants: { customer_list: ['show', 'add'] },
    dataRights: { counterparty: ['enter_self_ctrl'] },
  })
  const save = (customer_name: string, status: 1 | 2 = VISIBILITY.shown) =>
    ({ action: 'SaveCustomer', customer_name, customer_type: subject('客户'), status }) as const
  await clerk.ok(CustomerServiceUrl, save('自录'))
  await clerk.ok(CustomerServiceUrl, save('自录隐藏', VISIBILITY.hidden))

  for (const [name, reason] of [
    ['自录', ''],
    ['自录隐藏', '，但已隐藏'],
    ['甲公司', '，但您无权查看，请联系管理员'],
  ] as const)
    expect(await clerk.refused(CustomerServiceUrl, save(name))).toBe(`名称“${name}”已存在${reason}`)
  expect(await owner.refused(CustomerServiceUrl, save('甲公司'))).toBe('名称“甲公司”已存在')
})
