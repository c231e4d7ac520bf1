export { invoicesOnBills } from './bill-details'
