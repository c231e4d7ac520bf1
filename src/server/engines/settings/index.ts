export * from './book-settings'
export * from './user-settings'
