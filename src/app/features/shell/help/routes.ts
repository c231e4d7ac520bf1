import { definePages, page } from '@/app/core/pages'

export default definePages({
  helpManage: page(() => import('./HelpCentre.vue')),
  helpArticleManage: page(() => import('./ArticlePage.vue')),
  helpDocument: page(() => import('./HelpDocument.vue')),
})
