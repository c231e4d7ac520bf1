import { definePages, page } from '@/app/core/pages'

export default definePages({
  opinionManage: page(() => import('./FeedbackList.vue')),
  opinionDetail: page(() => import('./FeedbackDetail.vue')),
  addOpinion: page(() => import('./FeedbackForm.vue')),
})
