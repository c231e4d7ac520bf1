export { badDebtNotices, DEBT_NOTICES } from './notices'
export { startBadDebt, startWriteOff } from './start'
