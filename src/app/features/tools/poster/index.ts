export { default as ShareButton } from './ShareButton.vue'
