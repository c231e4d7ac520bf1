import { definePages, page } from '@/app/core/pages'

export default definePages({
  bookManage: page(() => import('./BookList.vue')),
  addBook: page(() => import('./BookForm.vue')),
  copyBookManage: page(() => import('./copying/CopyPage.vue')),
  clearModuleBookManage: page(() => import('./clearing/ChoicePage.vue')),
  clearSomeBookData: page(() => import('./clearing/ConfirmationPage.vue')),
  companyManage: page(() => import('./CompanyList.vue')),
})
