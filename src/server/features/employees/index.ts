export { departmentRecords } from './departments'
export { setStaff, staffCount, staffOf } from './staff'
