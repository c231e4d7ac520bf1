/** The write-offs that make bills of their own. Their drafts check the right, which follows from the items. */
import type { WriteOffCode } from '@/domain/write-off-kinds'
import { writeOffActions } from '@/protocol/finance/write-offs'
import { refuse } from '@/server/db/refusal'
import { saveBill } from '@/server/engines/bills'
import { action } from '@/server/http/action'
import { badDebtDraft, writeOffDraft } from '../drafts'

function saveAction(declaration: typeof writeOffActions.ReceiveDebt, code: WriteOffCode) {
  return action(declaration, {
    right: 'by record',
    run: (caller, form) => ({ bill_id: saveBill(caller, writeOffDraft(caller, code, form), form).id }),
  })
}

export const receiveDebt = saveAction(writeOffActions.ReceiveDebt, 'receive_debt')
export const offsetDebts = saveAction(writeOffActions.Receivable_HG_Payable, 'receivable_hg_payable')
export const offsetReceivables = saveAction(writeOffActions.PreReceivable_HG_Receivable, 'prereceivable_hg_receivable')
export const offsetAdvances = saveAction(writeOffActions.PreReceivable_HG_PrePayable, 'prereceivable_hg_prepayable')
export const offsetPayables = saveAction(writeOffActions.PrePayable_HG_Payable, 'prepayable_hg_payable')

export const payDebt = action(writeOffActions.PayDebt, {
  right: 'by record',
  run(caller, form) {
    if (!form.is_petty_cash_offset)
      return { bill_id: saveBill(caller, writeOffDraft(caller, 'pay_debt', form), form).id }
    const pettyCashFirst = {
      ...form,
      cancellation_ids: form.cancellation_ids2,
      cancellation_amount: form.cancellation_amount2,
      cancellation_ids2: form.cancellation_ids,
      cancellation_amount2: form.cancellation_amount,
    }
    const holderId = form.employee_id ?? refuse('员工不能为空')
    return {
      bill_id: saveBill(caller, writeOffDraft(caller, 'pettycash_hg_payable', pettyCashFirst, holderId), form).id,
    }
  },
})

export const saveAccountBad = action(writeOffActions.SaveAccountBad, {
  right: 'by record',
  run: (caller, form) => ({ bill_id: saveBill(caller, badDebtDraft(caller, form.bad_type, form), form).id }),
})
