export { default as ClaimList } from './lists/ClaimList.vue'
