import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    attributeManage: MayTake<'channel_id'>
    aloneAttributeList: Takes<'channel_id'>
  }
}

export default definePages({
  attributeManage: page(() => import('./pages/FieldList.vue')),
  aloneAttributeList: page(() => import('./pages/ChannelFieldList.vue')),
  addAttribute: page(() => import('./pages/FieldForm.vue')),
  selectAttributeType: page(() => import('./pages/ChannelPicker.vue')),
})
