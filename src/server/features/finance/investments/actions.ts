import { INVESTMENT_CATEGORY } from '@/domain/bills'
import { M_FLOW_TYPE } from '@/domain/codes'
import type { Right } from '@/domain/permissions'
import { investmentActions, type CapitalForm } from '@/protocol/finance/investments'
import { refuse } from '@/server/db/refusal'
import { checkPayment, factsOf, paymentFromForm, saveBill } from '@/server/engines/bills'
import { requireListRight } from '@/server/features/finance/bill-list'
import { action } from '@/server/http/action'
import { shareholderSummary } from './summary'

const right = ({ bill_id }: CapitalForm): Right => ['investmentbonus_list', bill_id ? 'edit' : 'add']

function capitalDraft(form: CapitalForm) {
  const { bill_id, amount, date, remark } = form
  if (amount <= 0) refuse('金额必须大于0')
  const shareholderId = form.sponsor_id ?? refuse('股东不能为空')
  const accountId = form.paytype_id ?? refuse('支付账户不能为空')
  return { id: bill_id, amount, date, remark, shareholderId, ...paymentFromForm(form), accountId }
}

export const saveInvestment = action(investmentActions.SaveInvestment, {
  right,
  run(caller, form) {
    const category = form.category_id
    const amount = category === INVESTMENT_CATEGORY.Withdrawal ? -form.amount : form.amount
    const draft = { ...capitalDraft(form), flowType: M_FLOW_TYPE.Investment, category, amount }
    checkPayment(factsOf(draft))
    return { bill_id: saveBill(caller, draft, form).id }
  },
})

/** A rule's least fee may be more than a small dividend, so the fee is not held to the amount. */
export const saveBonus = action(investmentActions.SaveBonus, {
  right,
  run: (caller, form) => ({
    bill_id: saveBill(caller, { ...capitalDraft(form), flowType: M_FLOW_TYPE.Bonus }, form).id,
  }),
})

export const getInvestmentBonusSummary = action(investmentActions.GetInvestmentBonusSummary, {
  right: 'by record',
  run(caller, request) {
    requireListRight(caller, 'investmentbonus_list')
    return shareholderSummary(caller, request)
  },
})
