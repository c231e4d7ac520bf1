import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import type { BookSetting, CompanyInfo, UserSetting } from '@/domain/settings'
import { declareActions, reply, type Declared } from './declare'
import { requiredText, text } from './fields'

export const settingActions = declareActions(UserServiceUrl, {
  GetBookSetting: { request: z.object({}), reply: reply<{ BookSetting: BookSetting }>() },
  GetUserSetting: { request: z.object({}), reply: reply<{ UserSetting: UserSetting }>() },
  GetCompanyInfo: { request: z.object({}), reply: reply<{ CompanyInfo: CompanyInfo }>() },
  SaveCompanyInfo: {
    /** A field that is not sent stays as it is. */
    request: z.object({
      company_name: requiredText('公司名称'),
      link_man: text('联系人', 50).optional(),
      tel: text('联系电话', 30).optional(),
      invoice_title: text('发票抬头', 100).optional(),
      duty_paragraph: text('发票代码', 30).optional(),
      email: text('电子邮箱', 100).optional(),
    }),
    reply: reply(),
  },
})

declare module './declare' {
  interface UserService extends Declared<typeof settingActions> {}
}
