export { advanceOf } from './kinds'
export { default as AdvanceCard } from './lists/AdvanceCard.vue'
export { default as AdvanceList } from './lists/AdvanceList.vue'
