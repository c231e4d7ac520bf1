import { definePages, page } from '@/app/core/pages'

export default definePages({
  workerRoleManage: page(() => import('./pages/RoleList.vue')),
  addWorkerRole: page(() => import('./pages/RoleEditor.vue')),
  addSysWorkerRole: page(() => import('./pages/SystemRole.vue')),
})
