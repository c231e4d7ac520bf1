/** Reimbursements: what employees have laid out and claim back. */
import { z } from 'zod'
import type { Money } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import type { BillInfo } from './bill-detail'
import { declareActions, reply, type Declared } from './declare'
import { id } from './fields'

export interface ReimbursementInfo extends BillInfo {
  /** The petty cash that the claimant still holds. */
  petty_cash_amount: Money
}

export const reimbursementActions = declareActions(FinanceServiceUrl, {
  GetReimbursementInfo: {
    request: z.object({ reimbursementId: id('报销单编号') }),
    reply: reply<{ reimbursementInfo: ReimbursementInfo }>(),
  },
})

declare module './declare' {
  interface FinanceService extends Declared<typeof reimbursementActions> {}
}
