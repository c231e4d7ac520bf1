export { openerOf } from './opener'
export { usePresets } from './presets'
export { default as StockRecordsTab } from './StockRecordsTab.vue'
