import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    addProject: MayTake<'project_id'>
    projectDetail: Takes<'project_id'>
  }
}

export default definePages({
  projectManage: page(() => import('./pages/ProjectsPage.vue')),
  addProject: page(() => import('./pages/ProjectForm.vue')),
  projectDetail: page(() => import('./pages/ProjectDetail.vue')),
})
