export { badDebtNotices, DEBT_CHANGE_LISTS, DEBT_NOTICES } from './notices'
export { startBadDebt, startWriteOff } from './start'
