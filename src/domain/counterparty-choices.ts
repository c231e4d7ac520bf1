/**
 * What a counterparty is being chosen for (`add_type`): the title of its picker, the balance that it shows, and whether
 * the choice goes on to an allocation.
 */
import { M_CANCELLATION_TYPE, type CancellationType, type CustomerType } from './codes'
import {
  SINGLE_WRITE_OFFS,
  WRITE_OFF_KINDS,
  type SingleWriteOffCode,
  type WriteOffCode,
  type WriteOffKind,
} from './write-off-kinds'

/** The counterparty itself is the answer. */
interface PlainChoice {
  step: 'answer'
  title?: string
  /** Without these two, no balance is shown. */
  balanceCaption?: string
  itemKind?: CancellationType
}

export type CounterpartyChoice = PlainChoice | WriteOffKind
export type PlainChoiceCode = Exclude<CustomerType, WriteOffCode>

const plain = (title?: string): PlainChoice => ({ step: 'answer', title })

/** Shows what the write-off could take from. */
function withBalanceOf(code: SingleWriteOffCode, title?: string): PlainChoice {
  const { balanceCaption, itemKind } = SINGLE_WRITE_OFFS[code]
  return { ...plain(title), balanceCaption, itemKind }
}

export const COUNTERPARTY_CHOICES = {
  common: plain(),
  reimbursement: plain(),
  receive: withBalanceOf('receive_debt'),
  pay: withBalanceOf('pay_debt'),
  income_invoice: withBalanceOf('receive_debt'),
  expenditure_invoice: withBalanceOf('receive_debt'),

  pre_receive: withBalanceOf('refund_pre_receive', '预收货款'),
  pre_pay: withBalanceOf('refund_pre_pay', '预付货款'),
  borrow: withBalanceOf('pay_loan', '预收借款'),
  lend: withBalanceOf('receive_loan', '预付借款'),
  receive_deposit: withBalanceOf('return_deposit', '预收押金'),
  pay_deposit: withBalanceOf('retrieve_deposit', '预付押金'),

  ...WRITE_OFF_KINDS,
} satisfies Record<CustomerType, CounterpartyChoice>

export function titleOf(choice: CounterpartyChoice, isBad: boolean): string | undefined {
  return isBad && choice.step === 'allocation' && choice.bad ? choice.bad.title : choice.title
}

const DEBTS: CancellationType[] = [M_CANCELLATION_TYPE.Receive_Debt, M_CANCELLATION_TYPE.Pay_Debt]

/** Then the offset is in the base currency, as debts are. */
export const offsetsDebt = (choice: CounterpartyChoice): boolean =>
  choice.step === 'offset' && DEBTS.includes(choice.secondItemKind)
