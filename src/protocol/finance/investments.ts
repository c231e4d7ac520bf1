/** What shareholders put in, take out and are paid. `sponsor_id` names the shareholder, not an employee. */
import { z } from 'zod'
import { INVESTMENT_CATEGORY } from '@/domain/bills'
import type { Money } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { attachmentFields } from '../company/attachments'
import { billFormFields, paymentFields, shownName } from './bill-form'
import { withCustomFields } from '../company/custom-fields'
import { declareActions, reply, type Declared } from '../declare'
import { oneOf, optionalId, paging, text } from '../fields'

/** Over the bills that count. Withdrawals are taken off the investment. */
export interface CapitalTotals {
  total_investment: Money
  total_bonus: Money
}

interface ShareholderRow extends CapitalTotals {
  sponsor_id: number
  sponsor_name: string
  /** The investment less the dividends. */
  difference: Money
}

const { bill_id, amount, date, remark } = billFormFields
const capitalFields = {
  bill_id,
  amount,
  date,
  remark,
  ...paymentFields,
  sponsor_id: optionalId('股东'),
  sponsor_name: shownName,
  ...attachmentFields,
}
const capitalForm = withCustomFields(capitalFields)
export type CapitalForm = z.output<typeof capitalForm>

export const investmentActions = declareActions(FinanceServiceUrl, {
  /** The amount is above 0 for a withdrawal too; it is stored, and read back, negative. */
  SaveInvestment: {
    request: withCustomFields({
      ...capitalFields,
      category_id: oneOf(Object.values(INVESTMENT_CATEGORY), '投资类型'),
      category_name: shownName,
    }),
    reply: reply<{ bill_id: number }>(),
  },
  SaveBonus: { request: capitalForm, reply: reply<{ bill_id: number }>() },
  GetInvestmentBonusSummary: {
    request: z.object({ ...paging, keyword: text('关键词', 100) }),
    reply: reply<{ list: ShareholderRow[]; RecordCount: number } & CapitalTotals>(),
  },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof investmentActions> {}
}
