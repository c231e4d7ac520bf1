/** What documents and lists need of the goods catalogue: whose it is, what a line names, and who is sent its prices. */
export * from './barcodes'
export * from './classes'
export * from './goods-book'
export * from './lines'
export * from './prices'
export * from './records'
export * from './search'
export * from './units'
