export * from './book'
export type { Choice } from './choice'
export * from './company'
export * from './user'
