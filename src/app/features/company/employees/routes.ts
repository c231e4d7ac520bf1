import { definePages, page } from '@/app/core/pages'

export default definePages({
  workerManage: page(() => import('./pages/EmployeeHub.vue')),
  workerListManage: page(() => import('./pages/EmployeeList.vue')),
  addWorker: page(() => import('./form/EmployeeForm.vue')),
  workerDetail: page(() => import('./detail/EmployeeDetail.vue')),
  resetWorkPassword: page(() => import('./pages/PasswordReset.vue')),
  departmentManage: page(() => import('./pages/DepartmentList.vue')),
  addDepartment: page(() => import('./pages/DepartmentForm.vue')),
})
