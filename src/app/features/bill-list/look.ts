/** How every card of a bill words its amount, fee and audit state. */
import { formatMoney } from '@/app/core/formatters'
import type { Tone } from '@/app/platform/tone'
import { AUDIT_STATUS } from '@/domain/codes'
import type { Money } from '@/domain/money'
import { m_isBigZero } from '@/domain/values'

export function moneyWithSymbol({ amount, currency_symbol = '' }: { amount: Money; currency_symbol?: string }): string {
  return `${currency_symbol} ${formatMoney(amount)}`.trim()
}

export function feeNote({ charge_amount }: { charge_amount?: Money }): string | undefined {
  return m_isBigZero(charge_amount) ? `(手续费:${charge_amount})` : undefined
}

export function auditTone(status: number): Tone {
  if (status === AUDIT_STATUS.Approved) return 'primary'
  return status === AUDIT_STATUS.NotRequired ? 'muted' : 'danger'
}
