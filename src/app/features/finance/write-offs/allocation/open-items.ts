import { postHttp } from '@/app/core/http'
import { isAccepted } from '@/app/core/replies'
import type { CancellationType } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { WRITE_OFF_KINDS, type SettlementCode } from '@/domain/write-off-kinds'

interface Owner {
  payee_id?: string
  /** Only where petty cash is one of the sides. */
  employee_id?: string
}

export function requestItems(cancellation_type: CancellationType, owner: Owner) {
  return postHttp(FinanceServiceUrl, { action: 'GetCancellation', cancellation_type, ...owner })
}

/** A counterparty's figures with its one or two lists, as one reply: refused if any part of it is. */
export async function requestOpenItems(code: SettlementCode, { payee_id, employee_id }: Owner) {
  const kind = WRITE_OFF_KINDS[code]
  const [figures, first, second] = await Promise.all([
    postHttp(FinanceServiceUrl, {
      action: 'GetCustomerList',
      pageSize: 5,
      pageIndex: 1,
      id: payee_id,
      add_type: code,
      employee_id,
    }),
    requestItems(kind.cancellationType, { payee_id, employee_id }),
    kind.step === 'offset' ? requestItems(kind.secondCancellationType, { payee_id }) : undefined,
  ])
  if (!isAccepted(figures)) return figures
  if (!isAccepted(first)) return first
  if (second && !isAccepted(second)) return second
  const { balance = '0.00', balance_toaudit = '0.00' } = figures.CustomerList[0] ?? {}
  return { ...first, balance, balance_toaudit, secondList: second?.cancellation_list ?? [] }
}

export type OpenItems = Extract<Awaited<ReturnType<typeof requestOpenItems>>, { ReturnValue: 'true' }>
