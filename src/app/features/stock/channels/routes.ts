import { definePages, page } from '@/app/core/pages'

export default definePages({
  commonSelectChannel: page(() => import('./ChannelPicker.vue')),
  erpChannel: page(() => import('./PlaceholderPage.vue')),
})
