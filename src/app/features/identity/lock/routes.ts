import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    digitalPasswordLogin: Takes<'digital_type'>
  }
}

export default definePages({
  secureLoginManage: page(() => import('./LockSettingsPage.vue')),
  digitalPasswordLogin: page(() => import('./CommandPasswordPage.vue')),
  fingerprintLogin: page(() => import('./FingerprintPage.vue')),
})
