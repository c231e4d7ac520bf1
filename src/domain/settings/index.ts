export * from './book'
export type { Choice, Chosen } from './choice'
export * from './company'
export * from './user'
