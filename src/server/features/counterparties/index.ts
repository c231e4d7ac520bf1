export { counterpartyRecords, counterpartyScope } from './counterparties'
