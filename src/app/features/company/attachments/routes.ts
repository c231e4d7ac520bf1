import { definePages, page } from '@/app/core/pages'

export default definePages({
  fileManage: page(() => import('./manager/ManagerPage.vue')),
  fileDownload: page(() => import('./download/DownloadPage.vue')),
})
