import { definePages, page } from '@/app/core/pages'

export default definePages({
  editCompanyInfo: page(() => import('./CompanyRecordPage.vue')),
})
