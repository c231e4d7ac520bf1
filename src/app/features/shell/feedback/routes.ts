import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    opinionDetail: Takes<'feedback_id'>
  }
}

export default definePages({
  opinionManage: page(() => import('./FeedbackList.vue')),
  opinionDetail: page(() => import('./FeedbackDetail.vue')),
  addOpinion: page(() => import('./FeedbackForm.vue')),
})
