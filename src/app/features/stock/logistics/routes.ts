import { definePages, page } from '@/app/core/pages'

export default definePages({ erpLogisticsManage: page(() => import('./LogisticsPage.vue')) })
