/** What the counterparty pages have in common. */
import { MAX_DAY_OF_MONTH, PERIOD_RULE, type DeliveryAddress } from '@/domain/counterparty'
import { VISIBILITY } from '@/domain/master-data'
import type { CounterpartyRow, CreditTerms } from '@/protocol/master-data/counterparties'

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    addCustomerAddresss: { answer: { return_type: 'address'; address: DeliveryAddress } }
    selectCustomerAddress: {
      /** JSON text of the addresses to choose from. */
      query: { addressList: string }
      answer: { return_type: 'address'; address: DeliveryAddress & { all_address: string } }
    }
  }
}

export const TABS = { base: '基本信息', terms: '账期信息', staff: '负责员工', addresses: '配送地址' }

export const STATUSES = [
  { label: '正常', value: VISIBILITY.shown },
  { label: '隐藏', value: VISIBILITY.hidden },
] as const

export const statusText = ({ status }: CounterpartyRow) => (status === VISIBILITY.shown ? '正常' : '隐藏')

/** Days that were typed as a day of the month, and then hidden by the other rule, would be refused out of sight. */
export function termsToSend(terms: CreditTerms): CreditTerms {
  const dayOf = (side: 'receivable' | 'payable') => {
    const day = terms[`${side}_account_period_rule2`]
    const isHidden = terms[`${side}_account_period_rule`] === PERIOD_RULE.fixedDays
    return isHidden && Number(day) > MAX_DAY_OF_MONTH ? '' : day
  }
  return {
    ...terms,
    receivable_account_period_rule2: dayOf('receivable'),
    payable_account_period_rule2: dayOf('payable'),
  }
}

export const NEW_TERMS: Readonly<CreditTerms> = {
  receivable_account_period_rule: PERIOD_RULE.fixedDays,
  receivable_account_period_rule1: '',
  receivable_account_period_rule2: '',
  receivable_account_period_min: '',
  receivable_postpone_non_working_days: 1,
  receivable_excess_warning: '',
  payable_account_period_rule: PERIOD_RULE.fixedDays,
  payable_account_period_rule1: '',
  payable_account_period_rule2: '',
  payable_account_period_min: '',
  payable_postpone_non_working_days: 1,
  payable_excess_warning: '',
}
