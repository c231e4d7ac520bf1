export { startBadDebt, startWriteOff } from './start'
