import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { id } from '../fields'
import type { UserInfo } from '../identity/sign-in'

export interface CompanyRow {
  company_id: number
  company_name: string
  /** The book in which the user lands on entering the company. */
  book_id: number
  book_name: string
  is_default: 0 | 1
}

export const companyActions = declareActions(UserServiceUrl, {
  GetMyCompanyList: { request: z.object({}), reply: reply<{ create_list: CompanyRow[]; join_list: CompanyRow[] }>() },
  LoginByCompany: { request: z.object({ company_id: id('公司') }), reply: reply<{ UserInfo: UserInfo }>() },
  SetDefaultCompany: { request: z.object({ company_id: id('公司') }), reply: reply() },
  SetDefaultBook: { request: z.object({ op_book_id: id('账套') }), reply: reply() },
})

declare module '../declare' {
  interface UserService extends Declared<typeof companyActions> {}
}
