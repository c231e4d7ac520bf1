export { default as ShareButton } from './ShareButton.vue'
export { default as SharePoster } from './SharePoster.vue'
