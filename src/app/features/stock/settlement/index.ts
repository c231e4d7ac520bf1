export type { Settled } from './settled'
export { default as SettlementForm } from './SettlementForm.vue'
