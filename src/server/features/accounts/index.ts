export { accountChoices } from './accounts'
