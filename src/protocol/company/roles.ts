import { z } from 'zod'
import { DATA_AREAS, DATA_RULES } from '@/domain/data-rights'
import { ACTIONS, MODULES, type ActionKey, type ModuleKey } from '@/domain/permissions'
import { keysOf, recordOf } from '@/domain/records'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { flag, id, json, oneOf, optionalId, requiredText, text } from '../fields'
import type { DataRightsRow } from '../identity/sign-in'

export interface RoleRow {
  id: number
  role_name: string
  is_sys: 0 | 1
  employee_count: number
}

export interface PermissionNode {
  title: string
  is_checked: 0 | 1
}

export interface ActionNode extends PermissionNode {
  type: ActionKey
}

export interface ModuleNode extends PermissionNode {
  type: ModuleKey
  child: ActionNode[]
}

export interface GroupNode extends PermissionNode {
  child: ModuleNode[]
}

export interface RoleMember {
  /** An employee. */
  id: number
  name: string
  is_super_manager?: 0 | 1
}

export interface RoleInfo {
  role_name: string
  role_value_list: GroupNode[]
  role_data_list: DataRightsRow[]
  employee_ids: RoleMember[]
}

function listOf<Shape extends z.ZodRawShape>(shape: Shape, label: string) {
  const error = `${label}不正确`
  return z.array(z.object(shape, { error }), { error })
}

const roleValues = listOf(
  {
    nav_name: oneOf(MODULES, '操作权限'),
    action_type_list: listOf({ action_type: oneOf(ACTIONS, '操作权限') }, '操作权限'),
  },
  '操作权限',
)

const dataRows = listOf(
  {
    area: oneOf(keysOf(DATA_AREAS), '数据权限'),
    all_data_ctrl: flag('数据权限'),
    ...recordOf(DATA_RULES, () => flag('数据权限')),
  },
  '数据权限',
)

export type RoleValues = z.output<typeof roleValues>
export type PostedDataRows = z.output<typeof dataRows>

export const roleActions = declareActions(UserServiceUrl, {
  GetRoleList: { request: z.object({ keyword: text('关键词') }), reply: reply<{ RoleList: RoleRow[] }>() },
  /** Without a role, the record that a new one starts from. */
  GetRoleInfo: { request: z.object({ role_id: optionalId('角色') }), reply: reply<{ RoleInfo: RoleInfo }>() },
  /** What is not sent stays as it is. */
  SaveRole: {
    request: z.object({
      role_id: optionalId('角色'),
      role_name: requiredText('角色名称', 50).optional(),
      role_values: json(roleValues, '操作权限').optional(),
      role_data_list: json(dataRows, '数据权限').optional(),
      employee_ids: json(z.array(id('成员'), { error: '成员不正确' }), '成员').optional(),
    }),
    reply: reply<{ role_id: number }>(),
  },
  /** The caller's own role. */
  GetRoleValueList: {
    request: z.object({ currentUserId: id('用户') }),
    reply: reply<{ role_value_list: GroupNode[] }>(),
  },
  DeleteRole: { request: z.object({ role_id: id('角色') }), reply: reply() },
})

declare module '../declare' {
  interface UserService extends Declared<typeof roleActions> {}
}
