import { definePages, page } from '@/app/core/pages'

export default definePages({ finance_bill_calendar_report: page(() => import('./CalendarPage.vue')) })
