import { expect, test } from 'vitest'
import { M_CANCELLATION_TYPE, M_FLOW_TYPE, type CustomerType } from '@/domain/codes'
import { today } from '@/domain/dates'
import { FinanceServiceUrl, ProjectServiceUrl, UserServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'
import { issueRequest } from '@/server/testing/petty-cash'
import { itemRequest, listOf, saved, writeOffRequest } from '@/server/testing/write-offs'

const server = useTestServer()
const DOLLAR = { action: 'SaveCurrency', currency_name: '美元', currency_short: 'USD', currency_symbol: '$' } as const

async function setUp() {
  const books = await openBooks(server)
  const { owner } = books
  const { currency_id } = await owner.ok(FinanceServiceUrl, { ...DOLLAR, exchange_rate: '7.1' })
  const { paytype_id } = await owner.ok(FinanceServiceUrl, { action: 'SavePayType', paytype_name: 'U', currency_id })
  return {
    books,
    dollars: paytype_id,
    setRate: (exchange_rate: string) => owner.ok(FinanceServiceUrl, { ...DOLLAR, currency_id, exchange_rate }),
    home: async () => (await owner.ok(FinanceServiceUrl, { action: 'GetFinanceStatisticSummary' })).StatisticSummary,
  }
}

test("earnings keep the rate at which they were booked, and cash follows today's", async () => {
  const { books, dollars, setRate, home } = await setUp()
  const sale = { date: today(), project_id: books.project }
  const foreignSale = { ...sale, paytype_id: dollars, amount: '100.05', charge_amount: 1 }
  await books.earn(sale)
  const bill_id = await books.earn(foreignSale)

  async function expectFigures(cash: string) {
    const earned = '810.36'
    const incomes = await books.totals({ flow_type: M_FLOW_TYPE.Income })
    expect(incomes).toMatchObject({ TotalAmount: earned, TotalChargeAmount: '7.10' })
    expect(await home()).toMatchObject({ month_income_amount: earned, total_profit: cash })
    const { ProjectList } = await books.owner.ok(ProjectServiceUrl, { action: 'GetProjectList' })
    expect(ProjectList).toMatchObject([{ profit_sum: earned }])
    expect(await books.totals({ is_total_flow: 1 })).toMatchObject({ in_amount: cash, balance: cash })
    expect(await books.owner.ok(FinanceServiceUrl, { action: 'GetPayTypeList' })).toMatchObject({ balance: cash })
    const searched = await books.list({ is_paytype_flow: 1, paytype_id: dollars, flow_type: M_FLOW_TYPE.Income })
    expect(searched.balance).toBe('99.05')
  }

  await expectFigures('803.26')
  await setRate('8')
  await books.earn({ ...foreignSale, bill_id, remark: '改备注' })
  await expectFigures('892.40')
})

test('the audit inbox and the change records name a foreign currency', async () => {
  const { books, dollars } = await setUp()
  await books.requireAudit(M_FLOW_TYPE.Expenditure)
  for (const paytype_id of [books.cash, dollars]) {
    await books.earn({ paytype_id })
    await books.spend({ paytype_id })
  }
  expect((await books.owner.ok(UserServiceUrl, { action: 'GetTodoList' })).TodoList).toMatchObject([
    { currency_symbol: '$', amount: '100.00', base_amount: '710.00' },
    { currency_symbol: '', amount: '100.00', base_amount: '100.00' },
  ])
  expect((await books.owner.ok(FinanceServiceUrl, { action: 'GetPayTypeBalanceChange' })).ChangeList).toMatchObject([
    { currency_symbol: '$', amount: '100.00', total_balance: '810.00' },
    { currency_symbol: '', amount: '100.00', total_balance: '100.00' },
  ])
})

test('what is drawn on a foreign advance is in its currency, and no other currency writes it off', async () => {
  const { books, dollars, home } = await setUp()
  const advance = (fields: object) => itemRequest(books, M_CANCELLATION_TYPE.Pre_Receive_Debt, 100, { ...fields })
  const bill_id = await saved(books, advance({ paytype_id: dollars }))
  await saved(books, writeOffRequest(books, 'refund_pre_receive_consume', [[bill_id, 30]]))

  expect(await home()).toMatchObject({ total_prereceivable_amount5: '497.00' })
  expect((await books.list({ flow_type: M_FLOW_TYPE.Income })).list).toMatchObject([{ currency_symbol: '$' }])
  expect(await books.totals({ flow_type: M_FLOW_TYPE.Income })).toMatchObject({ TotalAmount: '213.00' })

  const inYuan = { paytype_id: books.cash }
  const refund = writeOffRequest(books, 'refund_pre_receive', [[bill_id, 70]], [], inYuan)
  const paid = await saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pre_Pay_Debt, 70))
  const offset = writeOffRequest(books, 'prereceivable_hg_prepayable', [[bill_id, 70]], [[paid, 70]])
  const cases = [
    [refund, '不同币种的账单不能相互核销'],
    [offset, '要核销的账单以人民币记账，不能用外币核销'],
    [advance({ bill_id, ...inYuan }), '该账单已有核销记录，不能更换币种'],
  ] as const
  for (const [request, message] of cases) {
    expect((await books.owner.send(FinanceServiceUrl, request)).ReturnMessage).toBe(message)
  }
})

test('no dollar writes off a yuan of debt, by whatever road', async () => {
  const { books, dollars } = await setUp()
  const inDollars = { paytype_id: dollars }
  const payee_id = books.customer
  const receivable = await books.receivable(200)
  const payable = await saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pay_Debt, 100))
  const claim = { relation_type: 2, relation_id: await books.claim() }
  const advance = await saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pre_Pay_Debt, 100, inDollars))
  const issue = await saved(books, issueRequest(books, 100, inDollars))
  const income = await books.earn({ payee_id, ...inDollars })
  const collection = await saved(books, writeOffRequest(books, 'receive_debt', [[receivable, 10]]))
  const fromPettyCash = { is_petty_cash_offset: 1, employee_id: books.owner.employeeId }

  const roads = {
    collection: writeOffRequest(books, 'receive_debt', [[receivable, 50]], [], inDollars),
    conversion: books.income({ amount: 50, payee_id, relation_type: 1, relation_id: receivable, ...inDollars }),
    offset: books.expenditure({ payee_id, is_receivablepayable_offset: 1, ...inDollars }),
    earlierIncome: { action: 'ReceiveDebtByIncome', bill_id: income, ...listOf([[receivable, 100]]) },
    edit: books.income({ bill_id: collection, amount: 10, payee_id, ...inDollars }),
    advance: writeOffRequest(books, 'prepayable_hg_payable', [[advance, 50]], [[payable, 50]]),
    pettyCash: writeOffRequest(books, 'pettycash_hg_payable', [[payable, 50]], [[issue, 50]], fromPettyCash),
    claim: books.expenditure({ ...claim, ...inDollars }),
  }
  for (const [road, request] of Object.entries(roads)) {
    const { ReturnMessage } = await books.owner.send(FinanceServiceUrl, request)
    expect(ReturnMessage, road).toBe('要核销的账单以人民币记账，不能用外币核销')
  }
})

test('debts, claims and orders are offered the yuan of an advance or of petty cash, and pickers the worth of all', async () => {
  const { books, dollars } = await setUp()
  const { owner, customer, cash } = books
  await saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pay_Debt, 500))
  for (const [paytype_id, amount] of [
    [cash, 60],
    [dollars, 100],
  ] as const) {
    await saved(books, issueRequest(books, amount, { paytype_id }))
    for (const kind of [M_CANCELLATION_TYPE.Pre_Receive_Debt, M_CANCELLATION_TYPE.Pre_Pay_Debt])
      await saved(books, itemRequest(books, kind, amount, { paytype_id }))
  }

  const balance = async (add_type: CustomerType, fields = {}) => {
    const request = { action: 'GetCustomerList', id: customer, add_type, employee_id: owner.employeeId } as const
    return (await owner.ok(FinanceServiceUrl, { ...request, ...fields })).CustomerList[0]?.balance
  }
  expect(await balance('refund_pre_pay')).toBe('770.00')
  expect(await balance('refund_pre_pay_consume', { is_pre_amount_offset: 1 })).toBe('60.00')
  expect(await balance('prepayable_hg_payable')).toBe('60.00')
  expect(await balance('pettycash_hg_payable')).toBe('60.00')
  expect(await balance('prereceivable_hg_prepayable')).toBe('770.00')
  const holders = await owner.ok(FinanceServiceUrl, { action: 'GetPettyCashEmployeeList', is_selector: 1 })
  expect(holders.EmployeeList).toMatchObject([{ torepaid_amount: '770.00' }])

  const listed = async (add_type?: CustomerType) => {
    const request = {
      action: 'GetCancellation',
      cancellation_type: M_CANCELLATION_TYPE.Pre_Pay_Debt,
      payee_id: customer,
    } as const
    return (await owner.ok(FinanceServiceUrl, { ...request, add_type })).cancellation_list
  }
  expect(await listed('prepayable_hg_payable')).toMatchObject([{ amount_balance: '60.00' }])
  expect(await listed()).toMatchObject([{ currency_symbol: '' }, { currency_symbol: '$' }])

  const relation_id = await books.claim()
  const request = { action: 'GetReimbursementInfo', reimbursementId: relation_id } as const
  expect((await owner.ok(FinanceServiceUrl, request)).reimbursementInfo.petty_cash_amount).toBe('60.00')
  const payment = { relation_type: 2, relation_id, is_petty_cash_offset: 1 }
  const beyond = await owner.send(FinanceServiceUrl, books.expenditure({ ...payment, amount: 61 }))
  expect(beyond.ReturnMessage).toContain('可用60.00')
  await books.spend({ ...payment, amount: 60 })
})
