import { definePages, page } from '@/app/core/pages'

export default definePages({
  attributeManage: page(() => import('./pages/FieldList.vue')),
  aloneAttributeList: page(() => import('./pages/ChannelFieldList.vue')),
  addAttribute: page(() => import('./pages/FieldForm.vue')),
  selectAttributeType: page(() => import('./pages/ChannelPicker.vue')),
})
