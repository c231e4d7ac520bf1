/** What an order's rights are follows from its stored type, so the engine checks them. */
import { fromCents } from '@/domain/money'
import { ORDER_FAMILIES, ORDER_KIND, orderFamilyOf, orderTypeOf, type OrderSide, type OrderType } from '@/domain/orders'
import { orderEntryActions as declared, type OrderForm } from '@/protocol/stock/order-entry'
import type { Caller } from '@/server/engines/access'
import { decideAudit } from '@/server/engines/audit'
import { deleteOrder, getOrder, revokeOrder, saveOrder, settleOrder } from '@/server/engines/orders'
import { action } from '@/server/http/action'

const right = 'by record'

const sale = (caller: Caller, id: number) => getOrder(caller, id, ORDER_FAMILIES.sale)
const purchase = (caller: Caller, id: number) => getOrder(caller, id, ORDER_FAMILIES.purchase)
const outbound = (caller: Caller, id: number) => getOrder(caller, id, ORDER_FAMILIES.outbound)
const inbound = (caller: Caller, id: number) => getOrder(caller, id, ORDER_FAMILIES.inbound)

type TradeForm = OrderForm & {
  op_type: typeof ORDER_KIND.Order | typeof ORDER_KIND.Return
  source_order_id: number | null
}

function saveTrade(caller: Caller, side: OrderSide, id: number | null, linkedId: number | null, form: TradeForm) {
  const stored = id
    ? getOrder(caller, id, ORDER_FAMILIES[orderFamilyOf(orderTypeOf(side, ORDER_KIND.Order))])
    : undefined
  const type = stored?.type ?? orderTypeOf(side, form.op_type)
  const staffIds = form.employee_list.map((employee) => employee.id)
  const { id: savedId, total } = saveOrder(
    caller,
    { stored, type, sourceId: form.source_order_id, linkedId, staffIds },
    form,
  )
  return { id: savedId, total_amount: fromCents(total) }
}

function saveOther(
  caller: Caller,
  type: OrderType,
  id: number | null,
  form: OrderForm & { employee_id: number | null },
) {
  const stored = id ? getOrder(caller, id, [type]) : undefined
  const staffIds = [form.employee_id, ...form.employee_list.map((employee) => employee.id)].filter(
    (each) => each !== null,
  )
  return { id: saveOrder(caller, { stored, type, staffIds }, form).id }
}

export const saveSales = action(declared.SaveSales, {
  right,
  run(caller, form) {
    const saved = saveTrade(caller, 'sales', form.salesId, form.purchase_id ?? form.from_purchase_id, form)
    return { ...saved, salesId: saved.id }
  },
})

export const savePurchase = action(declared.SavePurchase, {
  right,
  run(caller, form) {
    const saved = saveTrade(caller, 'purchase', form.purchaseId, form.sales_id ?? form.from_sale_id, form)
    return { ...saved, purchaseId: saved.id }
  },
})

export const saveOutbound = action(declared.SaveOutbound, {
  right,
  run: (caller, form) => saveOther(caller, 'otherOut', form.outboundId, form),
})

export const saveInbound = action(declared.SaveInbound, {
  right,
  run: (caller, form) => saveOther(caller, 'otherIn', form.inboundId, form),
})

export const salesPayment = action(declared.SalesPayment, {
  right,
  run: (caller, form) => settleOrder(caller, sale(caller, form.salesId), form),
})

export const purchasePayment = action(declared.PurchasePayment, {
  right,
  run: (caller, form) => settleOrder(caller, purchase(caller, form.purchaseId), form),
})

export const auditSales = action(declared.AuditSales, {
  right,
  run: (caller, { salesId, ...decision }) => decideAudit(caller, sale(caller, salesId).id, decision),
})

export const auditPurchase = action(declared.AuditPurchase, {
  right,
  run: (caller, { purchaseId, ...decision }) => decideAudit(caller, purchase(caller, purchaseId).id, decision),
})

export const revokeSales = action(declared.RevokeSales, {
  right,
  run: (caller, { salesId }) => revokeOrder(caller, sale(caller, salesId)),
})

export const revokePurchase = action(declared.RevokePurchase, {
  right,
  run: (caller, { purchaseId }) => revokeOrder(caller, purchase(caller, purchaseId)),
})

export const revokeOutbound = action(declared.RevokeOutbound, {
  right,
  run: (caller, { outboundId }) => revokeOrder(caller, outbound(caller, outboundId)),
})

export const revokeInbound = action(declared.RevokeInbound, {
  right,
  run: (caller, { inboundId }) => revokeOrder(caller, inbound(caller, inboundId)),
})

export const deleteSales = action(declared.DeleteSales, {
  right,
  run: (caller, { salesId }) => deleteOrder(caller, sale(caller, salesId)),
})

export const deletePurchase = action(declared.DeletePurchase, {
  right,
  run: (caller, { purchaseId }) => deleteOrder(caller, purchase(caller, purchaseId)),
})

export const deleteOutbound = action(declared.DeleteOutbound, {
  right,
  run: (caller, { outboundId }) => deleteOrder(caller, outbound(caller, outboundId)),
})

export const deleteInbound = action(declared.DeleteInbound, {
  right,
  run: (caller, { inboundId }) => deleteOrder(caller, inbound(caller, inboundId)),
})
