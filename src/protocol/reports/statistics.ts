/** The figures that come with a counterparty's or a project's record, for a role that may see its finances. */
import type { Money } from '@/domain/money'

export interface Finances {
  /** These three go by payment: a bill on account counts when it is paid. */
  income_sum: Money
  expenditure_sum: Money
  profit_sum: Money
  /** The bills that count among those of the income and the expenditure tab. */
  total_income: Money
  total_expense: Money
  /** What is still open. */
  total_receivable: Money
  total_payable: Money
}

export interface CounterpartyFinances extends Finances {
  /** The open advances for goods. */
  total_prereceivable: Money
  total_prepayable: Money
}

export interface ProjectFinances extends Finances {
  receivable_bad_amount: Money
  payable_bad_amount: Money
  /** What is still to be reimbursed. */
  total_reimbursement: Money
  /** Its submitted other orders. With `project_include_inoutbound` they count as income and expenditure too. */
  total_inbound: Money
  total_outbound: Money
}
