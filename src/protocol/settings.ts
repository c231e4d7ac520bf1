import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import type { BookSetting, CompanyInfo, UserSetting } from '@/domain/settings'
import { declareActions, reply, type Declared } from './declare'

export const settingActions = declareActions(UserServiceUrl, {
  GetBookSetting: { request: z.object({}), reply: reply<{ BookSetting: BookSetting }>() },
  GetUserSetting: { request: z.object({}), reply: reply<{ UserSetting: UserSetting }>() },
  GetCompanyInfo: { request: z.object({}), reply: reply<{ CompanyInfo: CompanyInfo }>() },
})

declare module './declare' {
  interface UserService extends Declared<typeof settingActions> {}
}
