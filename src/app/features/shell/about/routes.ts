import { definePages, page } from '@/app/core/pages'

export default definePages({
  about: page(() => import('./AboutPage.vue')),
  appVersionLog: page(() => import('./VersionsPage.vue')),
})
