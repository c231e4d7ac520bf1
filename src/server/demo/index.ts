export { auditAlone, auditProject } from './audit-flow'
export { demoStep, type Demo } from './step'
export { accepted, type Member } from './client'
