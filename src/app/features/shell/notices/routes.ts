import { definePages, page } from '@/app/core/pages'

export default definePages({
  noticeManage: page(() => import('./NoticeList.vue')),
  noticeDetail: page(() => import('./NoticeDetail.vue')),
})
