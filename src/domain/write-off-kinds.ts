/**
 * What a counterparty is being chosen for (`add_type`): the title and balance caption of its picker, the open
 * items that the balance is made of, and whether the choice goes on to an allocation.
 */
import {
  M_BAD_TYPE as BAD,
  M_CANCELLATION_TYPE as ITEMS,
  type BadType,
  type CancellationType,
  type CustomerType,
} from './codes'

/** The counterparty itself is the answer. */
export interface PlainChoice {
  step: 'answer'
  title?: string
  /** Without these two, no balance is shown. */
  balanceCaption?: string
  cancellationType?: CancellationType
}

/** An amount is spread over the counterparty's open items of one kind. */
export interface WriteOff {
  step: 'allocation'
  title: string
  balanceCaption: string
  cancellationType: CancellationType
  /** Only for the kinds that can also be written off as a bad debt. */
  bad?: { type: BadType; title: string }
}

/** Open items of two kinds cancel each other, so the smaller side is the ceiling. */
export interface Offset {
  step: 'offset'
  title: string
  balanceCaption: string
  cancellationType: CancellationType
  secondCancellationType: CancellationType
}

export type WriteOffKind = PlainChoice | WriteOff | Offset

const RECEIVABLES = { balanceCaption: '应收余额', cancellationType: ITEMS.Receive_Debt }
const PAYABLES = { balanceCaption: '应付余额', cancellationType: ITEMS.Pay_Debt }
const GOODS_RECEIVED = { balanceCaption: '预收余额', cancellationType: ITEMS.Pre_Receive_Debt }
const LOANS_TAKEN = { balanceCaption: '借款余额', cancellationType: ITEMS.Pre_Receive_Loan_Debt }
const DEPOSITS_RECEIVED = { balanceCaption: '押金余额', cancellationType: ITEMS.Pre_Receive_Deposit_Debt }
const GOODS_PAID = { balanceCaption: '预付余额', cancellationType: ITEMS.Pre_Pay_Debt }
const LOANS_GIVEN = { balanceCaption: '借款余额', cancellationType: ITEMS.Pre_Pay_Loan_Debt }
const DEPOSITS_PAID = { balanceCaption: '押金余额', cancellationType: ITEMS.Pre_Pay_Deposit_Debt }

type Items = Pick<WriteOff, 'balanceCaption' | 'cancellationType'>

const choice = (items?: Items, title?: string): PlainChoice => ({ step: 'answer', title, ...items })

const writeOff = (items: Items, title: string, bad?: WriteOff['bad']): WriteOff => ({
  step: 'allocation',
  title,
  bad,
  ...items,
})

const offset = (title: string, first: CancellationType, second: CancellationType): Offset => ({
  step: 'offset',
  title,
  balanceCaption: '可对冲金额',
  cancellationType: first,
  secondCancellationType: second,
})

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

  receive_debt: writeOff(RECEIVABLES, '收回应收款', { type: BAD.Receive_Bad, title: '应收款坏账核销' }),
  pay_debt: writeOff(PAYABLES, '偿还应付款', { type: BAD.Pay_Bad, title: '应付款坏账核销' }),
  refund_pre_receive: writeOff(GOODS_RECEIVED, '预收货款退回', {
    type: BAD.Pre_Receive_Bad,
    title: '预收货款坏账核销',
  }),
  refund_pre_pay: writeOff(GOODS_PAID, '预付货款退回', { type: BAD.Pre_Pay_Bad, title: '预付货款坏账核销' }),
  pay_loan: writeOff(LOANS_TAKEN, '预收偿还借款', { type: BAD.Pre_Receive_Loan_Bad, title: '预收借款坏账核销' }),
  receive_loan: writeOff(LOANS_GIVEN, '预付收回借款', { type: BAD.Pre_Pay_Loan_Bad, title: '预付借款坏账核销' }),
  return_deposit: writeOff(DEPOSITS_RECEIVED, '预收退还押金', {
    type: BAD.Pre_Receive_Deposit_Bad,
    title: '预收押金坏账核销',
  }),
  retrieve_deposit: writeOff(DEPOSITS_PAID, '预付收回押金', {
    type: BAD.Pre_Pay_Deposit_Bad,
    title: '预付押金坏账核销',
  }),

  refund_pre_receive_consume: writeOff(GOODS_RECEIVED, '预收货款消费'),
  refund_pre_pay_consume: writeOff(GOODS_PAID, '预付货款消费'),
  pay_loan_consume: writeOff(LOANS_TAKEN, '预收借款消费'),
  receive_loan_consume: writeOff(LOANS_GIVEN, '预付借款消费'),
  return_deposit_consume: writeOff(DEPOSITS_RECEIVED, '预收押金消费'),
  retrieve_deposit_consume: writeOff(DEPOSITS_PAID, '预付押金消费'),

  receivable_hg_payable: offset('应收对冲应付', ITEMS.Receive_Debt, ITEMS.Pay_Debt),
  prereceivable_hg_receivable: offset('预收款对冲应收款', ITEMS.Pre_Receive_Debt, ITEMS.Receive_Debt),
  prereceivable_hg_prepayable: offset('预收款对冲预付款', ITEMS.Pre_Receive_Debt, ITEMS.Pre_Pay_Debt),
  prepayable_hg_payable: offset('预付款对冲应付款', ITEMS.Pre_Pay_Debt, ITEMS.Pay_Debt),
  pettycash_hg_payable: offset('备用金抵扣应付款', ITEMS.Petty_Pay_Debt, ITEMS.Pay_Debt),
} satisfies Record<CustomerType, WriteOffKind>

type CodesOf<Kind> = {
  [Code in CustomerType]: (typeof WRITE_OFF_KINDS)[Code] extends Kind ? Code : never
}[CustomerType]

export type PlainChoiceCode = CodesOf<PlainChoice>
export type WriteOffCode = CodesOf<WriteOff>
export type OffsetCode = CodesOf<Offset>

export function titleOf(kind: WriteOffKind, isBad: boolean): string | undefined {
  return isBad && kind.step === 'allocation' && kind.bad ? kind.bad.title : kind.title
}
