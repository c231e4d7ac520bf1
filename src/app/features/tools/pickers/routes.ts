import { definePages, page } from '@/app/core/pages'

export default definePages({
  commonSelectPayType: page(() => import('./pages/AccountPicker.vue')),
  commonSelectSigleBillClassify: page(() => import('./pages/SubjectPicker.vue')),
  commonSelectMultiBillClassify: page(() => import('./pages/SubjectsPicker.vue')),
  commonSelectSponsor: page(() => import('./pages/EmployeePicker.vue')),
  commonSelectSponsorPetty: page(() => import('./pages/PettyCashHolderPicker.vue')),
  commonSelectCustomer: page(() => import('./pages/CounterpartyPicker.vue')),
  commonSelectProject: page(() => import('./pages/ProjectPicker.vue')),
  commonSelectDepartment: page(() => import('./pages/DepartmentPicker.vue')),
  commonSelectRole: page(() => import('./pages/RolePicker.vue')),
  commonSelectMultiWorker: page(() => import('./pages/EmployeesPicker.vue')),
  commonSelectMultiBook: page(() => import('./pages/BooksPicker.vue')),
  commonSelectMultiWorkerGroup: page(() => import('./pages/AuditGroupsPicker.vue')),
  commonSelectMultiCustomer: page(() => import('./pages/CounterpartiesPicker.vue')),
  commonSelectMultiProject: page(() => import('./pages/ProjectsPicker.vue')),
  commonSelectMultiDepartment: page(() => import('./pages/DepartmentsPicker.vue')),
})
