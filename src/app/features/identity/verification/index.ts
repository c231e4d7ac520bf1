export { default as MobileField } from './MobileField.vue'
export { default as PictureCodeField } from './PictureCodeField.vue'
export { default as SmsCodeField } from './SmsCodeField.vue'
export { useVerification } from './use-verification'
