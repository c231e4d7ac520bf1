export { financeOf } from './detail/finance'
export { factsOf } from './facts'
export { ordersInReach } from './list/filter'
