export { fromAuditSetting, toAuditItems, toRouting } from './flow-record'
export { rosterOf } from './roster'
