import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    billClassifyManage: Takes<'category_type'>
    billSecondClassifyManage: Takes<'category_type' | 'parent_id' | 'parent_name'>
    addBillClassify: Takes<
      'category_type',
      'category_id' | 'category_name' | 'parent_id' | 'parent_name' | 'child_count'
    >
    billClassifyMerge: Takes<'category_type' | 'category_id' | 'category_name' | 'child_count'>
    billClassifyMove: Takes<'category_type' | 'category_id' | 'category_name'>
  }
}

const list = () => import('./pages/SubjectList.vue')
const reorganise = () => import('./pages/ReorganisePage.vue')

export default definePages({
  billClassifyManage: page(list, { level: 'first' }),
  billSecondClassifyManage: page(list, { level: 'second' }),
  addBillClassify: page(() => import('./pages/SubjectForm.vue')),
  billClassifyMerge: page(reorganise, { way: 'merge' }),
  billClassifyMove: page(reorganise, { way: 'move' }),
})
