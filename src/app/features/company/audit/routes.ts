import { definePages, page } from '@/app/core/pages'

export default definePages({
  auditManage: page(() => import('./hubs/AuditHub.vue')),
  toDoManage: page(() => import('./hubs/TodoHub.vue')),
  toAuditManage: page(() => import('./inbox/InboxPage.vue')),
  doneAuditManage: page(() => import('./inbox/DonePage.vue')),
  workerGroupManage: page(() => import('./groups/GroupList.vue')),
  addWorkerGroup: page(() => import('./groups/GroupForm.vue')),
  auditSetManage: page(() => import('./flows/FlowList.vue')),
  auditSetDetail: page(() => import('./flows/FlowForm.vue')),
  auditProjectSetManage: page(() => import('./flows/ItemForm.vue')),
})
