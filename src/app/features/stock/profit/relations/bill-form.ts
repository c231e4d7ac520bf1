import { navigateTo } from '@/app/platform/navigation'
import { M_FLOW_TYPE } from '@/domain/codes'
import { SALE_RELATIONS } from '@/domain/orders'

/** The form for a new bill of a relation's kind. With `link`, saving it also relates it to that sale. */
export function openBillForm(type: keyof typeof SALE_RELATIONS, link?: { relation_type: number; relation_id: string }) {
  const { flowType: flow_type } = SALE_RELATIONS[type]
  if (flow_type === M_FLOW_TYPE.Income) void navigateTo('addIncomeBill', { ...link })
  else if (flow_type === M_FLOW_TYPE.Expenditure) void navigateTo('addSpendBill', { ...link })
  else void navigateTo('addReceivablePayBill', { flow_type, ...link })
}
