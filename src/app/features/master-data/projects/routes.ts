import { definePages, page } from '@/app/core/pages'

export default definePages({
  projectManage: page(() => import('./pages/ProjectsPage.vue')),
  addProject: page(() => import('./pages/ProjectForm.vue')),
  projectDetail: page(() => import('./pages/ProjectDetail.vue')),
})
