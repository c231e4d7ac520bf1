import { APPLICATION_RELATION, PETTY_CASH_CATEGORY } from '@/domain/bills'
import { M_CANCELLATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { PETTY_CASH_OPERATION } from '@/domain/petty-cash'
import { pettyCashActions, type SavePettyCashRequest } from '@/protocol/finance/petty-cash'
import { refuse } from '@/server/db/refusal'
import type { Caller } from '@/server/engines/access'
import { requireOperation } from '@/server/engines/audit'
import {
  billOperations,
  checkPayment,
  draftFromForm,
  factsOf,
  getBill,
  paymentFromForm,
  saveBill,
  type BillDraft,
} from '@/server/engines/bills'
import { chosenItems } from '@/server/features/finance/write-offs'
import { action } from '@/server/http/action'
import { holderPage } from '../holders'

const CATEGORIES = {
  [PETTY_CASH_OPERATION.Issue]: PETTY_CASH_CATEGORY.Issue,
  [PETTY_CASH_OPERATION.Return]: PETTY_CASH_CATEGORY.Return,
}

export const getPettyCashEmployeeList = action(pettyCashActions.GetPettyCashEmployeeList, {
  right: [
    ['pettycash_list', 'show'],
    ['pettycash_list', 'add'],
  ],
  run: (caller, search) => ({ EmployeeList: holderPage(caller, search) }),
})

/** What a new bill is tied to for good: a return to its issues, an issue to its application. */
function linksOf(caller: Caller, form: SavePettyCashRequest): Partial<BillDraft> {
  if (form.op_type === PETTY_CASH_OPERATION.Return) {
    return { allocations: chosenItems(caller, M_CANCELLATION_TYPE.Petty_Pay_Debt, form, form.amount).allocations }
  }
  if (form.relation_id === null) return {}
  const application = getBill(caller, form.relation_id, M_FLOW_TYPE.ApplyPettyCash)
  requireOperation(billOperations(caller, application), 'transfer')
  return { relationType: APPLICATION_RELATION, relationId: application.id }
}

export const savePettyCash = action(pettyCashActions.SavePettyCash, {
  right: ({ bill_id }) => ['pettycash_list', bill_id ? 'edit' : 'add'],
  run(caller, form) {
    const stored = form.bill_id ? getBill(caller, form.bill_id, M_FLOW_TYPE.PettyCash) : undefined
    const draft: BillDraft = {
      flowType: M_FLOW_TYPE.PettyCash,
      category: CATEGORIES[form.op_type],
      ...draftFromForm(form),
      ...paymentFromForm(form),
      employeeId: form.employee_id ?? refuse('员工不能为空'),
    }
    if (stored && stored.category !== draft.category) refuse('不能修改账单的类别')
    if (draft.amount <= 0) refuse('输入金额必须大于0')
    checkPayment(factsOf(draft, stored))
    return { bill_id: saveBill(caller, stored ? draft : { ...draft, ...linksOf(caller, form) }, form).id }
  },
})
