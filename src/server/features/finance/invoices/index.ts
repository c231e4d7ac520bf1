export { invoicesOnBills } from './bill-details'
export { invoiceScope } from './invoices'
export { invoices } from './tables'
