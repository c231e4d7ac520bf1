export { checkForUpgrade } from './check'
