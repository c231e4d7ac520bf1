/** What a detail hands to the remark editor, and how the editor reads it. */
import { navigateTo } from '@/app/platform/navigation'
import type { StoredAttachment } from '@/app/ui/attachments/attachment-entries'
import { orderFamilyOf, type OrderType } from '@/domain/orders'
import { pickKeys } from '@/domain/records'
import type { OrderInfo } from '@/protocol/stock/orders'

export function goEditRemark(type: OrderType, order: OrderInfo): void {
  void navigateTo('erpEditorOrderRemark', {
    order_id: order.id,
    order_type: orderFamilyOf(type),
    ...pickKeys(order, ['order_no', 'payee_name', 'date', 'total_amount', 'remark', 'remark_print', 'remark_version']),
    attach_list: order.attach_list.length > 0 ? JSON.stringify(order.attach_list) : undefined,
  })
}

const isAttachment = (entry: unknown): entry is StoredAttachment =>
  typeof entry === 'object' && entry !== null && ['attach_id', 'file_path', 'file_ext'].every((field) => field in entry)

/** Undefined for a list that cannot be read. */
export function attachmentsIn(text: string | undefined): StoredAttachment[] | undefined {
  try {
    const list: unknown = JSON.parse(text || '[]')
    return Array.isArray(list) && list.every(isAttachment) ? list : undefined
  } catch {
    return undefined
  }
}
