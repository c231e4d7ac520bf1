import { definePages, page } from '@/app/core/pages'

const agreement = () => import('./AgreementPage.vue')

export default definePages({
  registerProtocol: page(agreement, { alias: 'registerprotocol' }),
  userPrivacy: page(agreement, { alias: 'userprivacy' }),
  commonProtocol: page(agreement),
})
