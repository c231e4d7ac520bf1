import { definePages, page } from '@/app/core/pages'

export default definePages({ formManage: page(() => import('./ReportHubPage.vue')) })
