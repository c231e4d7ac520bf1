/** Short ways to open items of every kind and to write them off, over HTTP. */
import { ADVANCE_KINDS } from '@/domain/advance-kinds'
import { M_CANCELLATION_TYPE, type CancellationType } from '@/domain/codes'
import { sumMoney, type Numeric } from '@/domain/money'
import { keysOf } from '@/domain/records'
import { FinanceServiceUrl } from '@/domain/services'
import { formatCancellationData } from '@/domain/allocation'
import { WRITE_OFF_KINDS, type WriteOffCode } from '@/domain/write-off-kinds'
import type { Books } from './books'

type Fields = Record<string, string | number | undefined>
/** Items and what is taken from each. */
export type Shares = readonly (readonly [id: number, amount: Numeric])[]

export const listOf = (shares: Shares) =>
  formatCancellationData(shares.map(([id, select_amount]) => ({ id, select_amount })))

/** The request for a debt or an advance of the first customer. An advance goes through the cash account. */
export function itemRequest(books: Books, kind: CancellationType, amount: string | number, fields: Fields = {}) {
  const bill = { amount, date: '2025-03-01', payee_id: books.customer }
  const add_type = keysOf(ADVANCE_KINDS).find((code) => ADVANCE_KINDS[code].itemKind === kind)
  if (add_type) return { action: ADVANCE_KINDS[add_type].action, add_type, paytype_id: books.cash, ...bill, ...fields }
  return kind === M_CANCELLATION_TYPE.Receive_Debt
    ? { action: 'SaveReceivable', category_id: books.subject('销售收入'), ...bill, ...fields }
    : { action: 'SavePayable', category_id: books.subject('采购支出'), ...bill, ...fields }
}

/** As the form posts it, which names the default account whether or not the kind moves money. */
export function writeOffRequest(
  books: Books,
  code: WriteOffCode,
  first: Shares,
  second: Shares = [],
  fields: Fields = {},
) {
  const { action, subject } = WRITE_OFF_KINDS[code]
  return {
    action,
    add_type: code,
    amount: sumMoney(first.map(([, amount]) => amount)),
    date: '2025-03-20',
    payee_id: books.customer,
    paytype_id: books.bank,
    category_id: subject && books.subject(subject === 'income' ? '销售收入' : '采购支出'),
    ...listOf(first),
    cancellation_ids2: listOf(second).cancellation_ids,
    cancellation_amount2: listOf(second).cancellation_amount,
    ...fields,
  }
}

/** Posts a save that must succeed, and gives the id of its bill. */
export async function saved(books: Books, request: Fields & { action: string }): Promise<number> {
  const reply = await books.owner.send(FinanceServiceUrl, request)
  if (reply.ReturnValue !== 'true') throw new Error(`${request.action}: ${reply.ReturnMessage}`)
  return 'bill_id' in reply ? Number(reply.bill_id) : 0
}
