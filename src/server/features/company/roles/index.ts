export { carryRoleInto } from './twin-role'
