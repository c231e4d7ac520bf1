export { demoStep, type Demo } from './step'
export type { Member } from './client'
