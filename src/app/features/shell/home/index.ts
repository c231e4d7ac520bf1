export { default as QuickBill } from './quick-add/QuickBill.vue'
