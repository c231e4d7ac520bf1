/** Loading, opening, revoking and deleting an order of any of the six types. */
import { StockServiceUrl } from '@/domain/services'
import { postHttp } from '@/app/core/http'
import { ifViewable } from '@/app/core/permissions'
import { navigateTo } from '@/app/platform/navigation'
import { ORDER_TYPES, orderFamilyOf, type OrderFamily, type OrderType } from '@/domain/orders'
import type { Reply } from '@/protocol/declare'
import type { OrderInfo } from '@/protocol/stock/orders'
import type { OrderId } from './sides'

type Loaded = { [Field in 'salesInfo' | 'purchaseInfo' | 'outboundInfo' | 'inboundInfo']?: OrderInfo }

interface FamilyRequests {
  load(id: OrderId, warehouse_id?: OrderId): Promise<Reply<Loaded>>
  revoke(id: OrderId): Promise<Reply>
  remove(id: OrderId): Promise<Reply>
}

export const FAMILY_REQUESTS: Record<OrderFamily, FamilyRequests> = {
  sale: {
    load: (salesId, warehouse_id) => postHttp(StockServiceUrl, { action: 'GetSalesInfo', salesId, warehouse_id }),
    revoke: (salesId) => postHttp(StockServiceUrl, { action: 'RevokeSales', salesId }),
    remove: (salesId) => postHttp(StockServiceUrl, { action: 'DeleteSales', salesId }),
  },
  purchase: {
    load: (purchaseId, warehouse_id) =>
      postHttp(StockServiceUrl, { action: 'GetPurchaseInfo', purchaseId, warehouse_id }),
    revoke: (purchaseId) => postHttp(StockServiceUrl, { action: 'RevokePurchase', purchaseId }),
    remove: (purchaseId) => postHttp(StockServiceUrl, { action: 'DeletePurchase', purchaseId }),
  },
  outbound: {
    load: (outboundId, warehouse_id) =>
      postHttp(StockServiceUrl, { action: 'GetOutboundInfo', outboundId, warehouse_id }),
    revoke: (outboundId) => postHttp(StockServiceUrl, { action: 'RevokeOutbound', outboundId }),
    remove: (outboundId) => postHttp(StockServiceUrl, { action: 'DeleteOutbound', outboundId }),
  },
  inbound: {
    load: (inboundId, warehouse_id) => postHttp(StockServiceUrl, { action: 'GetInboundInfo', inboundId, warehouse_id }),
    revoke: (inboundId) => postHttp(StockServiceUrl, { action: 'RevokeInbound', inboundId }),
    remove: (inboundId) => postHttp(StockServiceUrl, { action: 'DeleteInbound', inboundId }),
  },
}

/** The record comes as `order`, whichever action gave it. Its lines tell the stock of the warehouse, or of all. */
export async function loadOrder(
  type: OrderType,
  id: OrderId,
  warehouseId?: OrderId,
): Promise<Reply<{ order: OrderInfo }>> {
  const reply = await FAMILY_REQUESTS[orderFamilyOf(type)].load(id, warehouseId)
  if (reply.ReturnValue === 'false') return reply
  const order = reply.salesInfo ?? reply.purchaseInfo ?? reply.outboundInfo ?? reply.inboundInfo
  return order ? { ...reply, order } : { ReturnValue: 'false', ReturnMessage: '加载失败' }
}

export function openOrder(type: OrderType, id: OrderId): void {
  const family = orderFamilyOf(type)
  if (family === 'outbound') navigateTo('erpOutboundOrderDetail', { id })
  else if (family === 'inbound') navigateTo('erpInboundOrderDetail', { id })
  else
    navigateTo(family === 'sale' ? 'erpSaleOrderDetail' : 'erpPurchaseOrderDetail', {
      id,
      op_type: ORDER_TYPES[type].kind,
    })
}

/** What a tap on the order's card does: nothing, if the role may not view orders of its type. */
export const orderOpener = (type: OrderType, id: OrderId) =>
  ifViewable(ORDER_TYPES[type].module, () => openOrder(type, id))
