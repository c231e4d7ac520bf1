/** Which right it takes follows from the kind of order. */
import { orderActions as declared } from '@/protocol/stock/orders'
import { action } from '@/server/http/action'
import { orderInfo } from '../detail/info'
import { orderPage } from '../list/page'

const right = 'by record'

export const getSalesList = action(declared.GetSalesList, {
  right,
  run(caller, search) {
    const { rows, totals } = orderPage(caller, 'sales', search)
    return { ...totals, SalesList: rows }
  },
})

export const getPurchaseList = action(declared.GetPurchaseList, {
  right,
  run(caller, search) {
    const { rows, totals } = orderPage(caller, 'purchase', search)
    return { ...totals, PurchaseList: rows }
  },
})

export const getSalesInfo = action(declared.GetSalesInfo, {
  right,
  run: (caller, { salesId, warehouse_id }) => ({ salesInfo: orderInfo(caller, 'sale', salesId, warehouse_id) }),
})

export const getPurchaseInfo = action(declared.GetPurchaseInfo, {
  right,
  run: (caller, { purchaseId, warehouse_id }) => ({
    purchaseInfo: orderInfo(caller, 'purchase', purchaseId, warehouse_id),
  }),
})

export const getOutboundInfo = action(declared.GetOutboundInfo, {
  right,
  run: (caller, { outboundId, warehouse_id }) => ({
    outboundInfo: orderInfo(caller, 'outbound', outboundId, warehouse_id),
  }),
})

export const getInboundInfo = action(declared.GetInboundInfo, {
  right,
  run: (caller, { inboundId, warehouse_id }) => ({
    inboundInfo: orderInfo(caller, 'inbound', inboundId, warehouse_id),
  }),
})
