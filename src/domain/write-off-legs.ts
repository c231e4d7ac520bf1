/**
 * The bills that each kind of write-off makes. Every side that is written off gets a bill of its own, and so does the
 * income or expenditure that a use of an advance amounts to. The first is the head: it is audited for both.
 */
import { ADVANCE_KINDS, type AdvanceKind } from './advance-kinds'
import { ADVANCE_OFFSET_RELATION, PETTY_CASH_CATEGORY } from './bills'
import {
  M_CANCELLATION_TYPE,
  M_EXP_RELATION_TYPE as EXPENDITURE,
  M_FLOW_TYPE,
  M_INCOME_RELATION_TYPE as INCOME,
  type CancellationType,
  type FlowType,
} from './codes'
import type { WriteOffCode } from './write-off-kinds'

export interface Leg {
  flowType: FlowType
  /** A bill without a fixed category has a subject. */
  category?: number
  relationType?: number
  writesOff?: CancellationType
}

type Legs = [head: Leg, ...members: Leg[]]

const { pre_receive, borrow, receive_deposit, pre_pay, lend, pay_deposit } = ADVANCE_KINDS

const collecting = (relationType: number): Leg => ({
  flowType: M_FLOW_TYPE.Income,
  relationType,
  writesOff: M_CANCELLATION_TYPE.Receive_Debt,
})

const repaying = (relationType: number): Leg => ({
  flowType: M_FLOW_TYPE.Expenditure,
  relationType,
  writesOff: M_CANCELLATION_TYPE.Pay_Debt,
})

const drawing = (
  { flowType, categories, itemKind }: AdvanceKind,
  as: 'use' | 'refund',
  relationType?: number,
): Leg => ({
  flowType,
  relationType,
  category: categories[as],
  writesOff: itemKind,
})

const USED_AS = {
  income: { flowType: M_FLOW_TYPE.Income, relationType: INCOME.PreReceivable },
  expenditure: { flowType: M_FLOW_TYPE.Expenditure, relationType: EXPENDITURE.PrePayable },
}

const refund = (advance: AdvanceKind): Legs => [drawing(advance, 'refund')]
const use = (advance: AdvanceKind): Legs => [drawing(advance, 'use'), USED_AS[advance.usedAs]]

export const LEGS: Record<WriteOffCode, Legs> = {
  receive_debt: [collecting(INCOME.Cancellation)],
  pay_debt: [repaying(EXPENDITURE.Cancellation)],

  refund_pre_receive: refund(pre_receive),
  pay_loan: refund(borrow),
  return_deposit: refund(receive_deposit),
  refund_pre_pay: refund(pre_pay),
  receive_loan: refund(lend),
  retrieve_deposit: refund(pay_deposit),

  refund_pre_receive_consume: use(pre_receive),
  pay_loan_consume: use(borrow),
  return_deposit_consume: use(receive_deposit),
  refund_pre_pay_consume: use(pre_pay),
  receive_loan_consume: use(lend),
  retrieve_deposit_consume: use(pay_deposit),

  receivable_hg_payable: [collecting(INCOME.Receivable_HG_Payable), repaying(EXPENDITURE.Receivable_HG_Payable)],
  prereceivable_hg_receivable: [collecting(INCOME.PreReceivable_HG_Receivable), drawing(pre_receive, 'use')],
  prepayable_hg_payable: [drawing(pre_pay, 'use'), repaying(EXPENDITURE.PrePayable_HG_Payable)],
  prereceivable_hg_prepayable: [
    drawing(pre_receive, 'use', ADVANCE_OFFSET_RELATION),
    drawing(pre_pay, 'use', ADVANCE_OFFSET_RELATION),
  ],
  pettycash_hg_payable: [
    repaying(EXPENDITURE.PettyCash),
    {
      flowType: M_FLOW_TYPE.PettyCash,
      category: PETTY_CASH_CATEGORY.Offset,
      writesOff: M_CANCELLATION_TYPE.Petty_Pay_Debt,
    },
  ],
}
