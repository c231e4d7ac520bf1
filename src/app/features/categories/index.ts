export { CATEGORIES_CHANGED, openCategoryForm } from './kinds'
export { default as OrderedList } from './OrderedList.vue'
