import { definePages, page } from '@/app/core/pages'

export default definePages({
  secureLoginManage: page(() => import('./LockSettingsPage.vue')),
  digitalPasswordLogin: page(() => import('./CommandPasswordPage.vue')),
  fingerprintLogin: page(() => import('./FingerprintPage.vue')),
})
