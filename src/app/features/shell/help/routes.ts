import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    helpArticleManage: Takes<'id' | 'title' | 'ids' | 'index'>
  }
}

export default definePages({
  helpManage: page(() => import('./HelpCentre.vue')),
  helpArticleManage: page(() => import('./ArticlePage.vue')),
  helpDocument: page(() => import('./HelpDocument.vue')),
})
