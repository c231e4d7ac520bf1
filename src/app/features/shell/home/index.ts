export { default as QuickAdd } from './quick-add/QuickBill.vue'
