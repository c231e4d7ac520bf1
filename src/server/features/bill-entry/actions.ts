import { billEntryActions } from '@/protocol/bill-entry'
import { saveBill } from '@/server/engines/bills'
import { action } from '@/server/http/action'
import { saveGoodsLines } from './goods-lines'
import { EXPENDITURE, INCOME, type Side } from './sides'
import { singleBillDraft } from './single-bill'

function saveAction(declaration: typeof billEntryActions.SaveIncome, side: Side) {
  return action(declaration, {
    right: ({ bill_id }) => [side.module, bill_id ? 'edit' : 'add'],
    run(caller, form) {
      const bill = saveBill(caller, singleBillDraft(caller, side, form), form)
      saveGoodsLines(caller.book, bill, form)
      return { bill_id: bill.id }
    },
  })
}

export const saveIncome = saveAction(billEntryActions.SaveIncome, INCOME)
export const saveExpenditure = saveAction(billEntryActions.SaveExpenditure, EXPENDITURE)
