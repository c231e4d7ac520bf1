/** Income and expenditure are entered on the same forms. These are their differences. */
import { SUBJECT_SIDE, type SubjectSide } from '@/app/features/tools/pickers'
import type { Tone } from '@/app/platform/tone'
import {
  M_ATTRIBUTE_TYPE,
  M_CUSTOMER_TYPE,
  M_EXP_RELATION_TYPE as SPENT,
  M_FLOW_TYPE,
  M_INCOME_RELATION_TYPE as EARNED,
  type AttributeChannel,
  type FlowType,
} from '@/domain/codes'
import type { PlainChoiceCode } from '@/domain/counterparty-choices'
import type { ModuleKey } from '@/domain/permissions'
import { isBlankOrZero } from '@/domain/values'

export type EntryKind = 'income' | 'expenditure'

/** What a new bill can be made from: a receivable or payable, or a reimbursement. */
export type Source = 'debt' | 'reimbursement'

/** What the user may not change. */
export type Lock = 'amount' | 'account' | 'counterparty' | 'onAccount'

export interface Side {
  kind: EntryKind
  name: string
  flowType: FlowType
  tone: Tone
  action: 'SaveIncome' | 'SaveExpenditure'
  channel: AttributeChannel
  subjects: SubjectSide
  /** The debts of this side. The word is the stem of "应收挂账", "应收账户" and "应收款". */
  debt: { word: string; flowType: FlowType; module: ModuleKey; addType: PlainChoiceCode }
  /** By `relation_type`. */
  sources: Partial<Record<number, Source>>
  /** What a stored bill's `relation_type` locks; `other` stands for the rest. */
  locks: Partial<Record<number | 'other', readonly Lock[]>>
  /** The form of a bill that writes off debts asks for neither subject nor project. */
  writeOffIsBare: boolean
  /** Whether the bad debt is checked before the date, or after the custom fields. */
  checksBadDebtEarly: boolean
  /** Whether a copy of a multi-line bill is announced as an update, and whether an edit returns to its opener. */
  multi: { copyIsUpdate: boolean; editGoesBack: boolean }
  splitAction: 'SaveDivideIncome' | 'SaveDivideExpenditure'
}

const WRITTEN_OFF = ['counterparty', 'amount', 'onAccount'] as const
const PAID_ELSEWHERE = [...WRITTEN_OFF, 'account'] as const

export const ENTRY_SIDES: Record<EntryKind, Side> = {
  income: {
    kind: 'income',
    name: '收入',
    flowType: M_FLOW_TYPE.Income,
    tone: 'primary',
    action: 'SaveIncome',
    channel: M_ATTRIBUTE_TYPE.Channel_Income,
    subjects: SUBJECT_SIDE.income,
    debt: {
      word: '应收',
      flowType: M_FLOW_TYPE.Receivable,
      module: 'receivable_list',
      addType: M_CUSTOMER_TYPE.Receive,
    },
    sources: { [EARNED.Receivable]: 'debt' },
    locks: { [EARNED.Cancellation]: WRITTEN_OFF, [EARNED.PreReceivable]: PAID_ELSEWHERE, other: ['onAccount'] },
    writeOffIsBare: false,
    checksBadDebtEarly: true,
    multi: { copyIsUpdate: true, editGoesBack: true },
    splitAction: 'SaveDivideIncome',
  },
  expenditure: {
    kind: 'expenditure',
    name: '支出',
    flowType: M_FLOW_TYPE.Expenditure,
    tone: 'success',
    action: 'SaveExpenditure',
    channel: M_ATTRIBUTE_TYPE.Channel_Expenditure,
    subjects: SUBJECT_SIDE.expenditure,
    debt: {
      word: '应付',
      flowType: M_FLOW_TYPE.Payable,
      module: 'payable_list',
      addType: M_CUSTOMER_TYPE.Pay,
    },
    sources: { [SPENT.Payable]: 'debt', [SPENT.Reimbursement]: 'reimbursement' },
    locks: {
      [SPENT.Cancellation]: WRITTEN_OFF,
      [SPENT.Reimbursement]: ['account', 'amount', 'onAccount'],
      [SPENT.PettyCash]: PAID_ELSEWHERE,
      [SPENT.PrePayable]: PAID_ELSEWHERE,
    },
    writeOffIsBare: true,
    checksBadDebtEarly: false,
    multi: { copyIsUpdate: false, editGoesBack: false },
    splitAction: 'SaveDivideExpenditure',
  },
}

/** By the `type` in the query of a page that both sides share. */
export function sideOfType(type: string | undefined): Side {
  return isBlankOrZero(type) || Number(type) === M_FLOW_TYPE.Income ? ENTRY_SIDES.income : ENTRY_SIDES.expenditure
}
