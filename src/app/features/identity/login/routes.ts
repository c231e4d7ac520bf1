import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    login: MayTake<'from_logout' | 'from_switch_account'>
  }
}

export default definePages({
  login: page(() => import('./LoginPage.vue')),
})
