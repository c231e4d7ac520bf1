export * from './book-settings'
export * from './claim-choices'
export * from './goods-sharing'
export * from './user-settings'
