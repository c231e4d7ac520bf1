import { expect, test } from 'vitest'
import { ITEM_KIND, PETTY_CASH_CATEGORY } from '@/domain/bills'
import { M_FLOW_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { inTransaction } from '@/server/db/connection'
import { addBillKinds, saveBill } from '@/server/engines/bills'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'
import { itemRequest, saved, writeOffRequest } from '@/server/testing/write-offs'

const server = useTestServer()
const ISSUE = { flowType: M_FLOW_TYPE.PettyCash, category: PETTY_CASH_CATEGORY.Issue }

// As much of petty cash as an offset needs. The kind that its own feature registers comes before this one.
addBillKinds({
  flowType: ISSUE.flowType,
  module: 'pettycash_list',
  area: 'pettyCash',
  direction: 'out',
  itemKind: ({ category }) => (category === ISSUE.category ? ITEM_KIND.Petty_Pay_Debt : null),
})()

test("petty cash pays the payables of the first list, from its own holder's issues only", async () => {
  const books = await openBooks(server)
  const { caller, book, employeeId } = books.owner
  const issue = inTransaction(
    book.db,
    () => saveBill(caller, { ...ISSUE, amount: 40_000, date: '2025-03-01', employeeId }).id,
  )
  const debt = await saved(books, itemRequest(books, ITEM_KIND.Pay_Debt, 250))
  const offset = (employee_id: number) =>
    writeOffRequest(books, 'pettycash_hg_payable', [[debt, 250]], [[issue, 250]], {
      is_petty_cash_offset: 1,
      employee_id,
    })

  const colleague = await server.addMember(books.owner)
  const { ReturnMessage } = await books.owner.send(FinanceServiceUrl, offset(colleague.employeeId))
  expect(ReturnMessage).toContain('不属于该来往单位或员工')

  expect(await books.info(await saved(books, offset(employeeId)))).toMatchObject({
    flow_type: 2,
    relation_type: 4,
    relation_pettycash: { amount: '250.00' },
    cancellation_pettchcash_list: [{ id: issue, amount_balance: '150.00' }],
    cancellation_payable_list: [{ id: debt, amount_balance: '0.00' }],
  })
  expect(books.balanceOf(books.bank)).toBe('0.00')
})
