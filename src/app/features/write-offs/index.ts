export { DEBT_CHANGE_LISTS } from './notices'
export { startBadDebt, startWriteOff } from './start'
