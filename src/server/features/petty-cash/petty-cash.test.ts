import { expect, test } from 'vitest'
import { ITEM_KIND } from '@/domain/bills'
import { AUDIT_STATUS, M_FLOW_TYPE } from '@/domain/codes'
import { today } from '@/domain/dates'
import { FinanceServiceUrl } from '@/domain/services'
import { bookRecords } from '@/server/db/book'
import { now } from '@/server/db/clock'
import { bills } from '@/server/db/tables/bills'
import type { Member } from '@/server/demo'
import { useTestServer } from '@/server/testing'

const server = useTestServer()

function storeIssue(holder: Member, balance: number, effect: 'counted' | 'void' = 'counted') {
  bookRecords(bills, '账单').insert(holder.book, {
    flowType: M_FLOW_TYPE.PettyCash,
    itemKind: ITEM_KIND.Petty_Pay_Debt,
    employeeId: holder.employeeId,
    amount: 50_000,
    balance,
    effect,
    part: 'whole',
    voucherNo: '',
    date: today(),
    status: AUDIT_STATUS.NotRequired,
    creatorId: holder.userId,
    createdAt: now(),
    updatedAt: now(),
  })
}

test('holders are listed with what they have yet to repay; a picker leaves out those who owe nothing', async () => {
  const owner = await server.register()
  const settled = await server.addMember(owner)
  storeIssue(owner, 50_000)
  storeIssue(owner, 12_050)
  storeIssue(owner, 50_000, 'void')
  storeIssue(settled, 0)

  const amounts = async (is_selector: 0 | 1) => {
    const { EmployeeList } = await owner.ok(FinanceServiceUrl, { action: 'GetPettyCashEmployeeList', is_selector })
    return EmployeeList.map((holder) => holder.torepaid_amount)
  }
  expect(await amounts(0)).toEqual(['620.50', '0.00'])
  expect(await amounts(1)).toEqual(['620.50'])
})
