import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    finance_receive_age_manage: MayTake<'agingType'>
  }
}

export default definePages({ finance_receive_age_manage: page(() => import('./AgeingPage.vue')) })
