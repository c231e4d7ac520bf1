export { departmentRecords } from './departments'
export { setStaff, staffCount } from './staff'
