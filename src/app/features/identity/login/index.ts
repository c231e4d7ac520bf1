export { default as AgreementLine } from './AgreementLine.vue'
export { showNotice } from './notice'
export { default as SupportLink } from './SupportLink.vue'
