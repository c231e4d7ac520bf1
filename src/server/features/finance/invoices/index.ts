export { invoicesOnBills } from './bill-details'
export { invoices } from './tables'
