export { standingOf } from './detail/finance'
export { readOrder } from './detail/info'
export { factsOf } from './facts'
export { ordersInReach } from './list/filter'
