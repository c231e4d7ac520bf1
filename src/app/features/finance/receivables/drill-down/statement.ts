/** The statements of receivables and of payables name the same figures differently. This reads either. */
import type { Money } from '@/domain/money'
import type { debtListActions, StatementLine } from '@/protocol/finance/debt-lists'
import type { DataOf } from '@/protocol/declare'

type Statement = DataOf<(typeof debtListActions)['GetReceivableDetail' | 'GetPayableDetail']>

interface StatementRow {
  line: StatementLine
  amounts: [owed: Money, paid: Money, bad: Money]
}

export function statementRows(reply: Statement): StatementRow[] {
  return 'ReceivableDetail' in reply
    ? reply.ReceivableDetail.map((line) => ({
        line,
        amounts: [line.receivable_amount, line.received_amount, line.bad_amount],
      }))
    : reply.PayableDetail.map((line) => ({ line, amounts: [line.payable_amount, line.paid_amount, line.bad_amount] }))
}

export function paidTotal(reply: Statement): Money {
  return 'ReceivableDetail' in reply ? reply.total_received_amount : reply.total_paid_amount
}
