import { roleActions, type RoleRow } from '@/protocol/roles'
import { containing } from '@/server/db/search'
import { roles } from '@/server/db/tables/access'
import { employeeRecords, roleRecords } from '@/server/engines/access'
import { action } from '@/server/http/action'

/** The employee pages pick from this list too. */
export const getRoleList = action(roleActions.GetRoleList, {
  right: [
    ['role_list', 'show'],
    ['employee_list', 'show'],
  ],
  run({ book }, { keyword }) {
    const staff = employeeRecords.all(book)
    return {
      RoleList: roleRecords.all(book, containing(keyword, roles.name)).map(({ id, name, isSystem }): RoleRow => ({
        id,
        role_name: name,
        is_sys: isSystem ? 1 : 0,
        employee_count: staff.filter((employee) => employee.roleId === id).length,
      })),
    }
  },
})
