import { postHttp } from '@/app/core/http'
import { isAccepted } from '@/app/core/replies'
import { getGlobalUserSetting } from '@/app/core/session'
import { useAllocation, type AllocationOptions } from '@/app/ui/allocation/use-allocation'
import { WRITE_OFF_WORDING } from '@/app/ui/allocation/wording'
import type { CancellationType } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { OFFSETS, SINGLE_WRITE_OFFS, type OffsetCode, type SingleWriteOffCode } from '@/domain/write-off-kinds'
import type { OpenItemRow } from '@/protocol/finance/write-offs'

const NEWEST_FIRST = 1

/** The items come in the order that the book has chosen, and the note follows it. */
export function useOpenItems({ wording, ...options }: Omit<AllocationOptions<OpenItemRow>, 'balance'> = {}) {
  const { spreadNote } = { ...WRITE_OFF_WORDING, ...wording }
  const isNewestFirst = Number(getGlobalUserSetting()?.receivable_payable_cancellation_sort_type) === NEWEST_FIRST
  return useAllocation<OpenItemRow>({
    ...options,
    balance: (item) => item.amount_balance,
    wording: { ...wording, spreadNote: isNewestFirst ? spreadNote.replace('最早', '最新') : spreadNote },
  })
}

interface Owner {
  payee_id?: string
  /** Only where petty cash is one of the sides. */
  employee_id?: string
}

export function requestItems(cancellation_type: CancellationType, owner: Owner & { add_type?: OffsetCode }) {
  return postHttp(FinanceServiceUrl, { action: 'GetCancellation', cancellation_type, ...owner })
}

/** A counterparty's items and what awaits audit, as one reply: refused if either part of it is. */
export async function requestOpenItems(add_type: SingleWriteOffCode, payee_id?: string) {
  const [items, figures] = await Promise.all([
    requestItems(SINGLE_WRITE_OFFS[add_type].itemKind, { payee_id }),
    postHttp(FinanceServiceUrl, { action: 'GetCustomerList', pageSize: 5, pageIndex: 1, id: payee_id, add_type }),
  ])
  if (!isAccepted(items)) return items
  if (!isAccepted(figures)) return figures
  return { ...items, balance_toaudit: figures.CustomerList[0]?.balance_toaudit ?? '0.00' }
}

/** Both sides of an offset, likewise. */
export async function requestBothSides(add_type: OffsetCode, { payee_id, employee_id }: Owner) {
  const { itemKind, secondItemKind } = OFFSETS[add_type]
  const [first, second] = await Promise.all([
    requestItems(itemKind, { payee_id, employee_id, add_type }),
    requestItems(secondItemKind, { payee_id, add_type }),
  ])
  if (!isAccepted(first)) return first
  return isAccepted(second) ? { ...first, secondList: second.cancellation_list } : second
}

export type OpenItems = Extract<Awaited<ReturnType<typeof requestOpenItems>>, { ReturnValue: 'true' }>
