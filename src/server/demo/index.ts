export { auditAlone } from './audit-flow'
export { demoStep, type Demo } from './step'
export type { Member } from './client'
