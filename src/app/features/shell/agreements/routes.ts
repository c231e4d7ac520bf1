import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    commonProtocol: Takes<'call_alias'>
  }
}

const agreement = () => import('./AgreementPage.vue')

export default definePages({
  registerProtocol: page(agreement, { alias: 'registerprotocol' }),
  userPrivacy: page(agreement, { alias: 'userprivacy' }),
  commonProtocol: page(agreement),
})
