import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    pcLogin: Takes<'codeValue'>
  }
}

export default definePages({
  pcLogin: page(() => import('./ConfirmLoginPage.vue')),
})
