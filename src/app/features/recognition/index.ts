export { matchInvoiceType } from './invoice-type'
export type { IdCard } from './parsers/id-card/id-card'
export { SCANS, type Payment, type ScannedInvoice } from './scans'
export { useRecognition } from './use-recognition'
