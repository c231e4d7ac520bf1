export { counterpartyScope } from './counterparties'
