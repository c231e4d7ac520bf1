import { billEntryActions } from '@/protocol/finance/bill-entry'
import { saveBill } from '@/server/engines/bills'
import { action } from '@/server/http/action'
import { saveGoodsLines } from './goods-lines'
import { saveInstalments } from './instalments'
import { multiBillDraft } from './multi-bill'
import { EXPENDITURE, INCOME, type Side } from './sides'
import { singleBillDraft } from './single-bill'

function saveAction(declaration: typeof billEntryActions.SaveIncome, side: Side) {
  return action(declaration, {
    right: ({ bill_id }) => [side.module, bill_id ? 'edit' : 'add'],
    run(caller, form) {
      const lines = form.multi_accounting_list
      const draft = lines ? multiBillDraft(caller, side, form, lines) : singleBillDraft(caller, side, form)
      const bill = saveBill(caller, draft, form)
      saveGoodsLines(caller.book, bill, form)
      return { bill_id: bill.id }
    },
  })
}

function splitAction(declaration: typeof billEntryActions.SaveDivideIncome, side: Side) {
  return action(declaration, {
    right: [side.module, 'add'],
    run: (caller, form) => ({ bill_ids: saveInstalments(caller, side, form) }),
  })
}

export const saveIncome = saveAction(billEntryActions.SaveIncome, INCOME)
export const saveExpenditure = saveAction(billEntryActions.SaveExpenditure, EXPENDITURE)
export const saveDivideIncome = splitAction(billEntryActions.SaveDivideIncome, INCOME)
export const saveDivideExpenditure = splitAction(billEntryActions.SaveDivideExpenditure, EXPENDITURE)
