/**
 * What a counterparty is being chosen for (`add_type`): the title and balance caption of its picker, the open
 * items that the balance is made of, whether the choice goes on to an allocation, and how that is then saved.
 */
import { ADVANCE_KINDS, type AdvanceKind } from './advance-kinds'
import {
  M_ATTRIBUTE_TYPE as CHANNEL,
  M_BAD_TYPE as BAD,
  M_CANCELLATION_TYPE as ITEMS,
  type AttributeChannel,
  type BadType,
  type CancellationType,
  type CustomerType,
} from './codes'
import { keysOf } from './records'

/** The counterparty itself is the answer. */
interface PlainChoice {
  step: 'answer'
  title?: string
  /** Without these two, no balance is shown. */
  balanceCaption?: string
  cancellationType?: CancellationType
}

type WriteOffNature = 'collection' | 'repayment' | 'refund' | 'use' | 'advanceOffset' | 'debtOffset' | 'pettyCash'

interface Settlement {
  title: string
  /** Where the form or the allocation page is not called as the counterparty picker is. */
  formTitle?: string
  allocationTitle?: string
  balanceCaption: string
  cancellationType: CancellationType
  nature: WriteOffNature
  action:
    | AdvanceKind['action']
    | 'ReceiveDebt'
    | 'PayDebt'
    | 'PreReceivable_HG_Receivable'
    | 'PreReceivable_HG_PrePayable'
    | 'PrePayable_HG_Payable'
    | 'Receivable_HG_Payable'
  /** Of the form's custom fields. */
  channel?: AttributeChannel
  /** Set when the form asks for an account. All other kinds move no money. */
  movesMoney?: boolean
  /** The subject that the form asks for. */
  subject?: 'income' | 'expenditure'
}

/** An amount is spread over the counterparty's open items of one kind. */
export interface WriteOff extends Settlement {
  step: 'allocation'
  /** Only for the kinds that can also be written off as a bad debt. */
  bad?: { type: BadType; title: string; formTitle: string }
}

/** Open items of two kinds cancel each other, so the smaller side is the ceiling. */
export interface Offset extends Settlement {
  step: 'offset'
  secondCancellationType: CancellationType
}

export type WriteOffKind = PlainChoice | WriteOff | Offset

const items = (advance: AdvanceKind, balanceCaption: string) => ({
  advance,
  balanceCaption,
  cancellationType: advance.itemKind,
})

const RECEIVABLES = { balanceCaption: '应收余额', cancellationType: ITEMS.Receive_Debt }
const PAYABLES = { balanceCaption: '应付余额', cancellationType: ITEMS.Pay_Debt }
const GOODS_RECEIVED = items(ADVANCE_KINDS.pre_receive, '预收余额')
const LOANS_TAKEN = items(ADVANCE_KINDS.borrow, '借款余额')
const DEPOSITS_RECEIVED = items(ADVANCE_KINDS.receive_deposit, '押金余额')
const GOODS_PAID = items(ADVANCE_KINDS.pre_pay, '预付余额')
const LOANS_GIVEN = items(ADVANCE_KINDS.lend, '借款余额')
const DEPOSITS_PAID = items(ADVANCE_KINDS.pay_deposit, '押金余额')

type Items = Pick<WriteOff, 'balanceCaption' | 'cancellationType'>
type Advances = ReturnType<typeof items>
type Payment = WriteOff & Required<Pick<WriteOff, 'bad'>>

const choice = (open?: Items, title?: string): PlainChoice => ({ step: 'answer', title, ...open })

function ofAdvance({ advance: { action, channel }, ...open }: Advances, title: string) {
  return { step: 'allocation', title, action, channel, ...open } as const
}

const refund = (open: Advances, title: string, badTitle: string, badFormTitle: string): Payment => ({
  ...ofAdvance(open, title),
  nature: 'refund',
  movesMoney: true,
  bad: { type: open.advance.badType, title: badTitle, formTitle: badFormTitle },
})

const use = (open: Advances, title: string): WriteOff => ({
  ...ofAdvance(open, title),
  nature: 'use',
  subject: open.advance.usedAs,
})

const payment = (kind: Omit<Payment, 'step'>): Payment => ({ step: 'allocation', movesMoney: true, ...kind })

const offset = (
  cancellationType: CancellationType,
  secondCancellationType: CancellationType,
  kind: Omit<Settlement, keyof Items>,
): Offset => ({ step: 'offset', balanceCaption: '可对冲金额', cancellationType, secondCancellationType, ...kind })

/** The write-offs by money. When the money will never come, the same items are written off as a bad debt. */
const PAYMENTS = {
  receive_debt: payment({
    ...RECEIVABLES,
    title: '收回应收款',
    nature: 'collection',
    action: 'ReceiveDebt',
    channel: CHANNEL.Channel_Income,
    bad: { type: BAD.Receive_Bad, title: '应收款坏账核销', formTitle: '应收款坏账' },
  }),
  pay_debt: payment({
    ...PAYABLES,
    title: '偿还应付款',
    nature: 'repayment',
    action: 'PayDebt',
    channel: CHANNEL.Channel_Expenditure,
    bad: { type: BAD.Pay_Bad, title: '应付款坏账核销', formTitle: '应付款坏账' },
  }),
  refund_pre_receive: refund(GOODS_RECEIVED, '预收货款退回', '预收货款坏账核销', '预收货款坏账'),
  refund_pre_pay: refund(GOODS_PAID, '预付货款退回', '预付货款坏账核销', '预付货款坏账'),
  pay_loan: refund(LOANS_TAKEN, '预收偿还借款', '预收借款坏账核销', '预收借款坏账'),
  receive_loan: {
    ...refund(LOANS_GIVEN, '预付收回借款', '预付借款坏账核销', '预付借款坏账'),
    formTitle: '预付收回借出',
  },
  return_deposit: refund(DEPOSITS_RECEIVED, '预收退还押金', '预收押金坏账核销', '预收押金坏账'),
  retrieve_deposit: refund(DEPOSITS_PAID, '预付收回押金', '预付押金坏账核销', '预付押金坏账'),
}

export const SINGLE_WRITE_OFFS = {
  ...PAYMENTS,
  refund_pre_receive_consume: use(GOODS_RECEIVED, '预收货款消费'),
  refund_pre_pay_consume: use(GOODS_PAID, '预付货款消费'),
  pay_loan_consume: use(LOANS_TAKEN, '预收借款消费'),
  receive_loan_consume: use(LOANS_GIVEN, '预付借款消费'),
  return_deposit_consume: use(DEPOSITS_RECEIVED, '预收押金消费'),
  retrieve_deposit_consume: use(DEPOSITS_PAID, '预付押金消费'),
}

export const OFFSETS = {
  receivable_hg_payable: offset(ITEMS.Receive_Debt, ITEMS.Pay_Debt, {
    title: '应收对冲应付',
    allocationTitle: '应收款对冲应付款',
    nature: 'debtOffset',
    action: 'Receivable_HG_Payable',
  }),
  prereceivable_hg_receivable: offset(ITEMS.Pre_Receive_Debt, ITEMS.Receive_Debt, {
    title: '预收款对冲应收款',
    allocationTitle: '预收对冲应收',
    nature: 'advanceOffset',
    action: 'PreReceivable_HG_Receivable',
    channel: CHANNEL.Channel_Income,
    subject: 'income',
  }),
  prereceivable_hg_prepayable: offset(ITEMS.Pre_Receive_Debt, ITEMS.Pre_Pay_Debt, {
    title: '预收款对冲预付款',
    allocationTitle: '预收对冲预付',
    nature: 'advanceOffset',
    action: 'PreReceivable_HG_PrePayable',
    channel: CHANNEL.Channel_PreReceivable,
  }),
  prepayable_hg_payable: offset(ITEMS.Pre_Pay_Debt, ITEMS.Pay_Debt, {
    title: '预付款对冲应付款',
    nature: 'advanceOffset',
    action: 'PrePayable_HG_Payable',
    channel: CHANNEL.Channel_PrePayable,
    subject: 'expenditure',
  }),
  pettycash_hg_payable: offset(ITEMS.Petty_Pay_Debt, ITEMS.Pay_Debt, {
    title: '备用金抵扣应付款',
    nature: 'pettyCash',
    action: 'PayDebt',
    channel: CHANNEL.Channel_Income,
    subject: 'expenditure',
  }),
}

const DEBTS: CancellationType[] = [ITEMS.Receive_Debt, ITEMS.Pay_Debt]

/** Then the offset is in the base currency, as debts are. */
export const offsetsDebt = (kind: WriteOffKind): boolean =>
  kind.step === 'offset' && DEBTS.includes(kind.secondCancellationType)

export const WRITE_OFF_KINDS = {
  common: choice(),
  reimbursement: choice(),
  receive: choice(RECEIVABLES),
  pay: choice(PAYABLES),
  income_invoice: choice(RECEIVABLES),
  expenditure_invoice: choice(RECEIVABLES),

  pre_receive: choice(GOODS_RECEIVED, '预收货款'),
  pre_pay: choice(GOODS_PAID, '预付货款'),
  borrow: choice(LOANS_TAKEN, '预收借款'),
  lend: choice(LOANS_GIVEN, '预付借款'),
  receive_deposit: choice(DEPOSITS_RECEIVED, '预收押金'),
  pay_deposit: choice(DEPOSITS_PAID, '预付押金'),

  ...SINGLE_WRITE_OFFS,
  ...OFFSETS,
} satisfies Record<CustomerType, WriteOffKind>

export type PaymentCode = keyof typeof PAYMENTS
export type WriteOffCode = keyof typeof SINGLE_WRITE_OFFS
export type OffsetCode = keyof typeof OFFSETS
export type SettlementCode = WriteOffCode | OffsetCode
export type PlainChoiceCode = Exclude<CustomerType, SettlementCode>

export function titleOf(kind: WriteOffKind, isBad: boolean): string | undefined {
  return isBad && kind.step === 'allocation' && kind.bad ? kind.bad.title : kind.title
}

/** The write-off whose items a kind of bad debt gives up; that of receivables when the kind is unknown. */
export function badDebtKindOf(badType: number | null) {
  const code = keysOf(PAYMENTS).find((each) => PAYMENTS[each].bad.type === badType) ?? 'receive_debt'
  return { code, ...PAYMENTS[code] }
}
