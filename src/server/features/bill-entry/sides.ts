/** Income and expenditure are twins: these are their differences. */
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { M_ATTRIBUTE_TYPE, M_EXP_RELATION_TYPE, M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import type { ModuleKey } from '@/domain/permissions'
import type { BillKind } from '@/server/engines/bills'

export interface Side extends BillKind {
  module: ModuleKey
  /** The kind of debt that a bill on account makes. */
  debtType: FlowType
}

export const INCOME: Side = {
  flowType: M_FLOW_TYPE.Income,
  module: 'income_list',
  area: 'income',
  direction: 'in',
  subjects: 'incometype',
  attachments: ATTACHMENT_KIND.Income,
  channel: M_ATTRIBUTE_TYPE.Channel_Income,
  isCorrectable: true,
  noAccountName: (bill) => (bill.isOnAccount ? '应收账户' : ''),
  debtType: M_FLOW_TYPE.Receivable,
}

export const EXPENDITURE: Side = {
  flowType: M_FLOW_TYPE.Expenditure,
  module: 'expenditure_list',
  area: 'expenditure',
  direction: 'out',
  subjects: 'expendituretype',
  attachments: ATTACHMENT_KIND.Expenditure,
  // The form that pays from petty cash has the custom fields of income.
  channel: ({ relationType }) =>
    relationType === M_EXP_RELATION_TYPE.PettyCash
      ? M_ATTRIBUTE_TYPE.Channel_Income
      : M_ATTRIBUTE_TYPE.Channel_Expenditure,
  isCorrectable: true,
  noAccountName: (bill) => (bill.isOnAccount ? '应付账户' : ''),
  debtType: M_FLOW_TYPE.Payable,
}
