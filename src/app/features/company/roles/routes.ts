import { definePages, page } from '@/app/core/pages'

export default definePages({
  myRole: page(() => import('./pages/MyRole.vue')),
  workerRoleManage: page(() => import('./pages/RoleList.vue')),
  addWorkerRole: page(() => import('./pages/RoleEditor.vue')),
  addSysWorkerRole: page(() => import('./pages/SystemRole.vue')),
})
