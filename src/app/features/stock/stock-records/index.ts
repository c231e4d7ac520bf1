export { default as StockRecordsTab } from './StockRecordsTab.vue'
