export { default as CategoryEditor } from './CategoryEditor.vue'
export { default as OrderedList } from './OrderedList.vue'
