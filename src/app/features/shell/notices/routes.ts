import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    noticeDetail: Takes<'messageId'>
  }
}

export default definePages({
  noticeManage: page(() => import('./NoticeList.vue')),
  noticeDetail: page(() => import('./NoticeDetail.vue')),
})
