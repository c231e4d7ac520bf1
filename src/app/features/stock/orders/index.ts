export { default as ErpSalesOrderItem } from './ErpSalesOrderItem.vue'
export { loadOrder, openOrder } from './families'
export { ORDER_SIDES, ordersIn, type OrderId, type PaymentFields, type TradeFields } from './sides'
export { movementOf, stockStateRow } from './states'
