export { invoiceScope } from './invoices'
export { invoices } from './tables'
