export { setStaff, staffCount, staffOf } from './staff'
