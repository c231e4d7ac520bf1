import { expect, test } from 'vitest'
import { M_CANCELLATION_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'
import { issueRequest } from '@/server/testing/petty-cash'
import { itemRequest, saved, writeOffRequest } from '@/server/testing/write-offs'

const server = useTestServer()

test("petty cash pays the payables of the first list, from its own holder's issues only", async () => {
  const books = await openBooks(server)
  const { employeeId } = books.owner
  const issue = await saved(books, issueRequest(books, 400))
  const debt = await saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pay_Debt, 250))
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
