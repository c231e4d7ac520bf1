/** What can be written off, by `cancellation_type`: which bills those items are, and what governs them. */
import { ADVANCE_KINDS } from './advance-kinds'
import {
  M_ATTRIBUTE_TYPE as CHANNEL,
  M_CANCELLATION_TYPE,
  M_FLOW_TYPE,
  type AttributeChannel,
  type CancellationType,
  type FlowType,
} from './codes'
import type { DataArea } from './data-rights'
import type { ModuleKey, Right } from './permissions'

interface OpenItemKind {
  flowType: FlowType
  /** Its right to add is the right to write the items off. */
  module: ModuleKey
  area: DataArea
  channel: AttributeChannel
  isOwedToUs: boolean
}

export const OPEN_ITEM_KINDS = {
  [M_CANCELLATION_TYPE.Receive_Debt]: {
    flowType: M_FLOW_TYPE.Receivable,
    module: 'receivable_list',
    area: 'receivable',
    channel: CHANNEL.Channel_Receivable,
    isOwedToUs: true,
  },
  [M_CANCELLATION_TYPE.Pay_Debt]: {
    flowType: M_FLOW_TYPE.Payable,
    module: 'payable_list',
    area: 'payable',
    channel: CHANNEL.Channel_Payable,
    isOwedToUs: false,
  },
  [M_CANCELLATION_TYPE.Pre_Receive_Debt]: ADVANCE_KINDS.pre_receive,
  [M_CANCELLATION_TYPE.Pre_Receive_Loan_Debt]: ADVANCE_KINDS.borrow,
  [M_CANCELLATION_TYPE.Pre_Receive_Deposit_Debt]: ADVANCE_KINDS.receive_deposit,
  [M_CANCELLATION_TYPE.Pre_Pay_Debt]: ADVANCE_KINDS.pre_pay,
  [M_CANCELLATION_TYPE.Pre_Pay_Loan_Debt]: ADVANCE_KINDS.lend,
  [M_CANCELLATION_TYPE.Pre_Pay_Deposit_Debt]: ADVANCE_KINDS.pay_deposit,
  [M_CANCELLATION_TYPE.Petty_Pay_Debt]: {
    flowType: M_FLOW_TYPE.PettyCash,
    module: 'pettycash_list',
    area: 'pettyCash',
    channel: CHANNEL.Channel_Loan,
    isOwedToUs: true,
  },
} satisfies Record<CancellationType, OpenItemKind>

/** Either of these shows a user the items of a kind. */
export function rightsToSee(kind: CancellationType): Right[] {
  const { module } = OPEN_ITEM_KINDS[kind]
  return [
    [module, 'view'],
    [module, 'add'],
  ]
}

/** Whoever enters a bill may write off debts with it, and whoever settles an order may deduct an advance. */
const RIGHTS_TO_WRITE_OFF: Partial<Record<CancellationType, Right[]>> = {
  [M_CANCELLATION_TYPE.Receive_Debt]: [
    ['income_list', 'add'],
    ['income_list', 'edit'],
  ],
  [M_CANCELLATION_TYPE.Pay_Debt]: [
    ['expenditure_list', 'add'],
    ['expenditure_list', 'edit'],
  ],
  [M_CANCELLATION_TYPE.Pre_Receive_Debt]: [
    ['stock_sale_list', 'payment'],
    ['order_list1', 'payment'],
    ['order_list3', 'payment'],
  ],
  [M_CANCELLATION_TYPE.Pre_Pay_Debt]: [
    ['stock_purchase_list', 'payment'],
    ['order_list2', 'payment'],
    ['order_list3', 'payment'],
  ],
}

/** Any of these tells a user what a counterparty has open of a kind. */
export const rightsToBalance = (kind: CancellationType): Right[] => [
  ...rightsToSee(kind),
  ...(RIGHTS_TO_WRITE_OFF[kind] ?? []),
]
