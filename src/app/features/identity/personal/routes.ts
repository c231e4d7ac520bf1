import { definePages, page } from '@/app/core/pages'

export default definePages({
  me_center: page(() => import('./PersonalPage.vue')),
  editorCompanyName: page(() => import('./CompanyNamePage.vue')),
  switchAccount: page(() => import('./LinkedAccountsPage.vue')),
})
