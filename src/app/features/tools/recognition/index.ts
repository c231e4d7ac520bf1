export { matchInvoiceType } from './invoice-type'
export type { IdCard } from './parsers/id-card/id-card'
export { SCANS } from './scans'
export { useRecognition } from './use-recognition'
