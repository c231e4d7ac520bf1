import { expect, test } from 'vitest'
import { M_CUSTOMER_TYPE, M_FLOW_TYPE, M_INCOME_RELATION_TYPE } from '@/domain/codes'
import { periodRange, today } from '@/domain/dates'
import { FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { useTestServer, type Member } from '@/server/testing'
import { openBooks } from '@/server/testing/books'
import { saved, writeOffRequest } from '@/server/testing/write-offs'

const server = useTestServer({ SUPPORT_TEL: '0571-0000' })

const summaryOf = async (member: Member) =>
  (await member.ok(FinanceServiceUrl, { action: 'GetFinanceStatisticSummary' })).StatisticSummary

test('the summary counts money that has moved, bills of this month, open debts and what waits', async () => {
  const books = await openBooks(server)
  const date = today()
  await books.earn({ amount: 1000, date: periodRange('lastMonth').end })
  await books.earn({ amount: 500, date })
  await books.spend({ amount: 120, date })
  await books.receivable(80, { date })
  await books.requireAudit(M_FLOW_TYPE.Expenditure)
  await books.spend({ amount: 7, date })

  expect(await summaryOf(books.owner)).toMatchObject({
    total_in_amount: '1500.00',
    total_out_amount: '120.00',
    total_profit: '1380.00',
    month_income_amount: '580.00',
    month_expenditure_amount: '120.00',
    month_profit: '460.00',
    total_receivable_amount: '80.00',
    total_payable_amount: '0.00',
    todo_count: 1,
    message_count: 1,
    peding_count: 2,
  })
  expect(await summaryOf(await server.register())).toMatchObject({ total_profit: '0.00', month_income_amount: '0.00' })
})

test("a figure tells nothing that the role's lists would not", async () => {
  const books = await openBooks(server)
  const clerk = await server.addMember(books.owner, {
    grants: { income_list: ['view', 'add'] },
    dataRights: { income: ['enter_self_ctrl'] },
  })
  await books.receivable(80, { date: today() })
  await books.earn({ amount: 30, date: today() }, clerk)

  expect(await summaryOf(clerk)).toMatchObject({
    month_income_amount: '30.00',
    month_expenditure_amount: '***',
    month_profit: '***',
    total_profit: '***',
    total_receivable_amount: '***',
  })
})

test('the figures have thousands separators when the book asks for them', async () => {
  const books = await openBooks(server)
  await books.spend({ amount: 1234567.8, date: today() })
  books.configure({ amount_thounsand_symbol: 1 })
  expect(await summaryOf(books.owner)).toMatchObject({
    total_out_amount: '1,234,567.80',
    month_profit: '-1,234,567.80',
  })
})

test('a sale on account is income of the month once, though it is also collected in that month', async () => {
  const books = await openBooks(server)
  const date = today()
  const debt = await books.receivable(80, { date })
  await saved(books, writeOffRequest(books, M_CUSTOMER_TYPE.Receive_Debt, [[debt, 30]], [], { date }))

  expect(await summaryOf(books.owner)).toMatchObject({
    month_income_amount: '80.00',
    total_profit: '30.00',
    total_receivable_amount: '50.00',
  })
})

test('the bad part of a converted debt is never income, and a sale on account is not lessened by it', async () => {
  const books = await openBooks(server)
  const date = today()
  const sale = await books.receivable(80, { date })
  const debt = { action: 'SaveReceivable', amount: 100, date, payee_id: books.customer } as const
  const { bill_id } = await books.owner.ok(FinanceServiceUrl, { ...debt, category_id: books.subject('销售收入') })
  const converted = { date, relation_type: M_INCOME_RELATION_TYPE.Receivable }
  await books.earn({ ...converted, relation_id: sale, amount: 80, bad_amount: 5 })
  await books.earn({ ...converted, relation_id: bill_id, amount: 100, bad_amount: 30 })

  expect(await summaryOf(books.owner)).toMatchObject({ month_income_amount: '150.00', total_profit: '145.00' })
})

test('a role that may only open the receivables gets their figure and their lists, and may book nothing', async () => {
  const books = await openBooks(server)
  const viewer = await server.addMember(books.owner, { grants: { receivable_list: ['show'] } })
  await books.receivable(80)

  expect((await summaryOf(viewer)).total_receivable_amount).toBe('80.00')
  expect((await books.totals({ flow_type: M_FLOW_TYPE.Receivable }, viewer)).TotalAmountBalance).toBe('80.00')
  await viewer.ok(FinanceServiceUrl, { action: 'GetReceivableCustomerList' })
  expect(await viewer.refused(FinanceServiceUrl, books.income())).toContain('权限')
})

test("shortcuts are each user's own, in order, from 1 to 19 and without repeats", async () => {
  const owner = await server.register()
  const list = (ids: string[]) => ids.map((module_id) => ({ module_id, module_name: `功能${module_id}` }))
  const save = (ids: string[]) => ({ action: 'SaveAppFunction', function_list: JSON.stringify(list(ids)) }) as const
  const savedBy = async (member: Member) =>
    (await member.ok(UserServiceUrl, { action: 'GetAppFunctionList' })).function_list
  const twenty = Array.from({ length: 20 }, (_, index) => `M${index}`)

  await owner.ok(UserServiceUrl, save(twenty.slice(1)))
  await owner.ok(UserServiceUrl, save(['B', 'A']))
  expect(await owner.refused(UserServiceUrl, save(twenty))).toBe('常用功能最多选择19个')
  expect(await owner.refused(UserServiceUrl, save([]))).toBe('请至少保留1个常用功能')
  expect(await owner.refused(UserServiceUrl, save(['A', 'A']))).toBe('常用功能不能重复')
  expect(await savedBy(owner)).toEqual(list(['B', 'A']))
  expect(await savedBy(await server.addMember(owner))).toEqual([])
})

test("anyone gets the installation's customer service", async () => {
  const { CustomerService } = await server.anonymous.ok(UserServiceUrl, { action: 'GetCustomerService' })
  expect(CustomerService.Tel).toBe('0571-0000')
})

test('saving the name alone keeps the rest of the company record', async () => {
  const owner = await server.register()
  await owner.ok(UserServiceUrl, { action: 'SaveCompanyInfo', company_name: '甲', tel: '123', email: 'a@example.com' })
  await owner.ok(UserServiceUrl, { action: 'SaveCompanyInfo', company_name: '乙', email: '' })
  const { CompanyInfo } = await owner.ok(UserServiceUrl, { action: 'GetCompanyInfo' })
  expect(CompanyInfo).toMatchObject({ company_name: '乙', tel: '123', email: '' })
})
