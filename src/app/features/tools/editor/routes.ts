import { definePages, page } from '@/app/core/pages'

export default definePages({ erpUEditor: page(() => import('./EditorPage.vue')) })
