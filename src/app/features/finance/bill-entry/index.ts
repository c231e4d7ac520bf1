export { attributionChecks } from './attribution-checks'
export { SAVED, storedBill, withInvoice } from './bill-form'
export {
  accountFields,
  defaultValues,
  emptyValues,
  fieldsOf,
  fieldsWithoutSubject,
  presetValues,
  startingCurrency,
  valuesOf,
  type BillValues,
} from './bill-values'
export { default as ClosingGroups } from './ClosingGroups.vue'
export { useInvoice } from './invoice/use-invoice'
export { default as InvoiceScanCard } from './invoice/InvoiceScanCard.vue'
export { useInvoiceScan } from './invoice/use-invoice-scan'
export { claimLineFields, expenseFields } from './lines/line'
export { default as LineList } from './lines/LineList.vue'
export { useLines } from './lines/use-lines'
