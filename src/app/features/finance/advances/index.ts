export { advanceOf } from './kinds'
export { default as AdvanceList } from './lists/AdvanceList.vue'
