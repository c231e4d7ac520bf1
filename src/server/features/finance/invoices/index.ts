export { invoicingOf } from './bill-details'
export { invoiceScope } from './invoices'
export { invoices } from './tables'
