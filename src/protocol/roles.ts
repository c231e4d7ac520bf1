import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from './declare'
import { text } from './fields'

export interface RoleRow {
  id: number
  role_name: string
  is_sys: 0 | 1
  employee_count: number
}

export const roleActions = declareActions(UserServiceUrl, {
  GetRoleList: { request: z.object({ keyword: text('关键词') }), reply: reply<{ RoleList: RoleRow[] }>() },
})

declare module './declare' {
  interface UserService extends Declared<typeof roleActions> {}
}
