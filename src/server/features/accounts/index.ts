export { accountChoices, accountRecords } from './accounts'
