import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    addBook: Takes<'spageName', 'book_id'>
    copyBookManage: Takes<'copyBookId' | 'copyBookName'>
    clearModuleBookManage: Takes<'selectBookId' | 'selectBookName'>
    clearSomeBookData: Takes<'selectBookId' | 'selectBookName' | 'isDelete'>
  }
}

export default definePages({
  bookManage: page(() => import('./BookList.vue')),
  addBook: page(() => import('./BookForm.vue')),
  copyBookManage: page(() => import('./copying/CopyPage.vue')),
  clearModuleBookManage: page(() => import('./clearing/ChoicePage.vue')),
  clearSomeBookData: page(() => import('./clearing/ConfirmationPage.vue')),
  companyManage: page(() => import('./CompanyList.vue')),
})
