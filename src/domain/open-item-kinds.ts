/** What can be written off, by `cancellation_type`: which bills those items are, and what governs them. */
import { ADVANCE_KINDS } from './advance-kinds'
import {
  M_ATTRIBUTE_TYPE as CHANNEL,
  M_CANCELLATION_TYPE as ITEMS,
  M_FLOW_TYPE,
  type AttributeChannel,
  type CancellationType,
  type FlowType,
} from './codes'
import type { DataArea } from './data-rights'
import type { ModuleKey } from './permissions'

interface OpenItemKind {
  flowType: FlowType
  /** Its right to add is the right to write the items off. */
  module: ModuleKey
  area: DataArea
  channel: AttributeChannel
  /** True when the company is the one who is owed. */
  isClaim: boolean
}

export const OPEN_ITEM_KINDS = {
  [ITEMS.Receive_Debt]: {
    flowType: M_FLOW_TYPE.Receivable,
    module: 'receivable_list',
    area: 'receivable',
    channel: CHANNEL.Channel_Receivable,
    isClaim: true,
  },
  [ITEMS.Pay_Debt]: {
    flowType: M_FLOW_TYPE.Payable,
    module: 'payable_list',
    area: 'payable',
    channel: CHANNEL.Channel_Payable,
    isClaim: false,
  },
  [ITEMS.Pre_Receive_Debt]: ADVANCE_KINDS.pre_receive,
  [ITEMS.Pre_Receive_Loan_Debt]: ADVANCE_KINDS.borrow,
  [ITEMS.Pre_Receive_Deposit_Debt]: ADVANCE_KINDS.receive_deposit,
  [ITEMS.Pre_Pay_Debt]: ADVANCE_KINDS.pre_pay,
  [ITEMS.Pre_Pay_Loan_Debt]: ADVANCE_KINDS.lend,
  [ITEMS.Pre_Pay_Deposit_Debt]: ADVANCE_KINDS.pay_deposit,
  [ITEMS.Petty_Pay_Debt]: {
    flowType: M_FLOW_TYPE.PettyCash,
    module: 'pettycash_list',
    area: 'pettyCash',
    channel: CHANNEL.Channel_Loan,
    isClaim: true,
  },
} satisfies Record<CancellationType, OpenItemKind>
