import { definePages, page } from '@/app/core/pages'

export default definePages({ sponsorManage: page(() => import('./pages/HandlersPage.vue')) })
