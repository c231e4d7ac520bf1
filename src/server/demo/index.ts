export { auditAlone, auditProject } from './audit-flow'
export { orderDesk } from './order-desk'
export { demoStep, type Demo } from './step'
export { accepted, type Member } from './client'
