export { pendingCommission } from './profit'
