/** Listing open items, and writing them off with a bill that exists already. */
import { M_CANCELLATION_TYPE, type CancellationType } from '@/domain/codes'
import { COUNTERPARTY_CHOICES, offsetsDebt } from '@/domain/counterparty-choices'
import { sumCents } from '@/domain/money'
import { OPEN_ITEM_KINDS, rightsToSee } from '@/domain/open-item-kinds'
import { writeOffActions } from '@/protocol/finance/write-offs'
import { counterpartyRecords } from '@/server/db/master-records'
import { refuse } from '@/server/db/refusal'
import { employeeRecords, type Caller } from '@/server/engines/access'
import { requireOperation } from '@/server/engines/audit'
import { allocateBill, billOperations, getBill, requireView } from '@/server/engines/bills'
import { availableOf } from '@/server/engines/open-items'
import { action } from '@/server/http/action'
import { BY_EXPENDITURE, BY_INCOME, whyCannotWriteOff } from '../by-bill'
import { chosenItems, itemRows, itemsToWriteOff } from '../items'

export const getCancellation = action(writeOffActions.GetCancellation, {
  right: ({ cancellation_type }) => rightsToSee(cancellation_type),
  run(caller, { cancellation_type: kind, payee_id, employee_id, add_type }) {
    const { book } = caller
    const counterpartyId = counterpartyRecords.getOptional(book, payee_id)?.id
    const employeeId = employeeRecords.getOptional(book, employee_id)?.id
    const owner =
      kind === M_CANCELLATION_TYPE.Petty_Pay_Debt ? employeeId && { employeeId } : counterpartyId && { counterpartyId }
    const inBase = offsetsDebt(COUNTERPARTY_CHOICES[add_type ?? 'common'])
    return { cancellation_list: owner ? itemRows(book, itemsToWriteOff(caller, kind, { ...owner, inBase })) : [] }
  },
})

function byBill(
  declaration: typeof writeOffActions.ReceiveDebtByIncome,
  side: typeof BY_INCOME | typeof BY_EXPENDITURE,
) {
  return action(declaration, {
    right: [side.module, 'add'],
    run(caller, request) {
      const bill = getBill(caller, request.bill_id, side.flowType)
      requireView(caller, bill)
      const obstacle = whyCannotWriteOff(caller, bill)
      if (obstacle) refuse(obstacle)
      const { allocations } = chosenItems(caller, side.writesOff, request, bill.amount)
      allocateBill(caller, bill, allocations, { relationType: side.relationType })
    },
  })
}

export const receiveDebtByIncome = byBill(writeOffActions.ReceiveDebtByIncome, BY_INCOME)
export const payDebtByExpenditure = byBill(writeOffActions.PayDebtByExpenditure, BY_EXPENDITURE)

function negativeDebt(caller: Caller, kind: CancellationType, id: number) {
  const debt = getBill(caller, id, OPEN_ITEM_KINDS[kind].flowType)
  requireOperation(billOperations(caller, debt), 'hg_minus')
  return debt
}

export const getMinusHGCancellation = action(writeOffActions.GetMinusHGCancellation, {
  right: ({ cancellation_type }) => [OPEN_ITEM_KINDS[cancellation_type].module, 'add'],
  run(caller, { cancellation_type: kind, data_id }) {
    const { counterpartyId } = negativeDebt(caller, kind, data_id)
    const items = counterpartyId === null ? [] : itemsToWriteOff(caller, kind, { counterpartyId })
    const positive = items.filter((item) => availableOf(item) > 0)
    return { cancellation_list: itemRows(caller.book, positive) }
  },
})

/** The negative debt takes from the positive ones and, by the same total, from itself. */
export const minusHGCancellation = action(writeOffActions.MinusHGCancellation, {
  right: ({ cancellation_type }) => [OPEN_ITEM_KINDS[cancellation_type].module, 'add'],
  run(caller, { cancellation_type: kind, data_id, ...request }) {
    const debt = negativeDebt(caller, kind, data_id)
    const total = sumCents(request.cancellation_amount)
    const { allocations } = chosenItems(caller, kind, request, total)
    if (request.cancellation_ids.includes(debt.id)) refuse('不能与账单自身对冲')
    if (total > -availableOf(debt)) refuse('核销金额不能大于账单的负数金额')
    allocateBill(caller, debt, [...allocations, { kind, itemId: debt.id, amount: -total }])
  },
})
