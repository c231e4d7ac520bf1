import { definePages, page } from '@/app/core/pages'

const list = () => import('./pages/SubjectList.vue')
const reorganise = () => import('./pages/ReorganisePage.vue')

export default definePages({
  billClassifyManage: page(list, { level: 'first' }),
  billSecondClassifyManage: page(list, { level: 'second' }),
  addBillClassify: page(() => import('./pages/SubjectForm.vue')),
  billClassifyMerge: page(reorganise, { way: 'merge' }),
  billClassifyMove: page(reorganise, { way: 'move' }),
})
