import { clearsTable } from '../book-data'
import { refuseWhileGroupsInUse } from './flow-store'
import { auditFlows, auditGroups } from './tables'

export default [
  clearsTable('settings', '审核设置', auditGroups, {
    right: ['audit_setting', 'edit'],
    along: [auditFlows],
    atEnd: refuseWhileGroupsInUse,
  }),
]
