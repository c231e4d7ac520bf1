export { default as SerialTab } from './lists/SerialTab.vue'
