export { postedStaff, setStaff, staffCount, staffOf } from './staff'
