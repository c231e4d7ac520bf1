/** The template of an order's form, and the columns that it gives the lines. */
import { shallowReactive } from 'vue'
import { accepted } from '@/app/core/replies'
import { loadTemplate } from '@/app/features/stock/product-templates'
import { named, type Named } from '@/domain/master-data'
import { formColumns, type CustomOrderType, type TemplateColumn } from '@/domain/template-columns'
import type { CustomOrderInfo } from '@/protocol/stock/custom-orders'
import { orderTypeIn } from '../orders'

interface TemplateState {
  orderType: CustomOrderType
  chosen?: Named
  /** That of the columns, which the order keeps for good. */
  version?: number
  columns: TemplateColumn[]
}

export function useOrderTemplate(orderType: CustomOrderType) {
  const template = shallowReactive<TemplateState>({ orderType, columns: [] })
  /** The template whose columns are on their way. */
  let awaited: Named | undefined

  async function loadColumns() {
    const { chosen, orderType: order_type, version: template_version } = template
    if (!chosen || chosen === awaited) return
    awaited = chosen
    const reply = await accepted(loadTemplate({ id: chosen.id, order_type, template_version }), { tell: false })
    if (chosen === awaited) awaited = undefined
    if (!reply || chosen !== template.chosen) return
    template.columns = formColumns(reply.data.attr_list, order_type)
    template.version = reply.data.template_version
  }

  function choose(chosen: Named | undefined) {
    Object.assign(template, { chosen, version: undefined, columns: [] })
    void loadColumns()
  }

  /** The order's own columns serve until those of its template have come. */
  function fill(order: CustomOrderInfo) {
    template.orderType = orderTypeIn(order.order_type ?? template.orderType)
    template.chosen = named(order.template_id, order.template_name)
    template.version = order.template_version
    template.columns = formColumns(order.attr_list, template.orderType)
    void loadColumns()
  }

  /** Why no line can be entered yet. Columns that a break has kept away are asked for again. */
  function problem(noTemplate: string): string | undefined {
    if (!template.chosen) return noTemplate
    if (template.columns.length > 0) return undefined
    void loadColumns()
    return '模板字段加载中，请稍后重试'
  }

  return { template, choose, fill, problem }
}

export type OrderTemplate = ReturnType<typeof useOrderTemplate>
