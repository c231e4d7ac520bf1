/** The small print beside the amount on a card. */
import { formatMoney } from '@/app/core/formatters'
import type { Money } from '@/domain/money'
import { isPositive } from '@/domain/values'
import type { BillRow } from '@/protocol/finance/bill-list'

const note = (opening: string, amount: Money) => (isPositive(amount) ? `${opening}${formatMoney(amount)}]` : '')

export const costsNote = (bill: BillRow) => note('[利息:', bill.interest) + note('[手续费:', bill.charge_amount)
