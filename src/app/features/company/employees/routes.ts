import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    addWorker: MayTake<'employee_id'>
    workerDetail: Takes<'employee_id'>
    resetWorkPassword: Takes<'employee_id' | 'mobile' | 'real_name'>
  }
}

export default definePages({
  workerManage: page(() => import('./pages/EmployeeHub.vue')),
  workerListManage: page(() => import('./pages/EmployeeList.vue')),
  addWorker: page(() => import('./form/EmployeeForm.vue')),
  workerDetail: page(() => import('./detail/EmployeeDetail.vue')),
  resetWorkPassword: page(() => import('./pages/PasswordReset.vue')),
  departmentManage: page(() => import('./pages/DepartmentList.vue')),
  addDepartment: page(() => import('./pages/DepartmentForm.vue')),
})
