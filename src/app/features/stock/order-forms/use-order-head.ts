/** What heads every order's form, a custom one's too. `OrderHeader` draws it. */
import { reactive } from 'vue'
import type { Check } from '@/app/ui/operation/checks'
import { bit } from '@/domain/bit'
import { named, type Named } from '@/domain/master-data'
import type { OrderFacts, OrderHeadInfo } from '@/protocol/stock/orders'

type Head = Partial<Record<'counterparty' | 'project' | 'department' | 'channel' | 'warehouse', Named>> & {
  date: string
  workerList: OrderHeadInfo['employee_list']
}

type Stored = OrderHeadInfo & Pick<OrderFacts, 'payee_id' | 'payee_name' | 'order_no' | 'order_name'>

export function useOrderHead(date: string) {
  const head = reactive<Head>({ date, workerList: [] })
  /** Undefined while it is left to the back end. */
  const naming = reactive<{ order_no?: string; order_name?: string }>({})

  function takeCounterparty(order: Stored) {
    head.counterparty = named(order.payee_id, order.payee_name)
  }

  /** All but its date, number and name, which a copy or a return may not share. */
  function takeParties(order: Stored) {
    takeCounterparty(order)
    head.project = named(order.project_id, order.project_name)
    head.department = named(order.department_id, order.department_name)
    head.channel = named(order.channel_source_id, order.channel_source_name)
    head.workerList = order.employee_list
  }

  function takeNaming(order: Stored) {
    naming.order_no = order.order_no || undefined
    naming.order_name = order.order_name || undefined
  }

  const fields = () => ({
    payee_id: head.counterparty?.id ?? '',
    payee_name: head.counterparty?.name ?? '',
    is_custom_no: bit(naming.order_no !== undefined),
    order_no: naming.order_no ?? '',
    order_name: naming.order_name ?? '',
    date: head.date,
    project_id: head.project?.id ?? '',
    project_name: head.project?.name ?? '',
    department_id: head.department?.id ?? '',
    department_name: head.department?.name ?? '',
    channel_source_id: head.channel?.id ?? '',
    channel_source_name: head.channel?.name ?? '',
    employee_list: JSON.stringify(head.workerList),
  })

  const checks: Check[] = [
    [() => head.counterparty === undefined, '请选择来往单位'],
    [() => head.date === '', '请选择订单日期'],
  ]

  return { head, naming, takeCounterparty, takeParties, takeNaming, fields, checks }
}

export type OrderHead = ReturnType<typeof useOrderHead>
