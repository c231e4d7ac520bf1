import type { DataArea, DataRule } from '@/domain/data-rights'
import type { RoleTable } from '@/domain/permissions'

/** A role's data rights in one area, as the role editor shows and returns them. */
export type DataRightsRow = { area: DataArea; name: string; all_data_ctrl: 0 | 1 } & Record<DataRule, 0 | 1>

/** The signed-in user in one book. Every sign-in and every switch answers with this record. */
export interface UserInfo {
  UserId: number
  /** The phone number. */
  UserName: string
  /** The user's name in this book. */
  EmployeeName?: string
  /** 1 the account that registered the company, 2 any other. */
  UserType: 1 | 2
  CompanyId: number
  CompanyName: string
  RoleName: string
  RoleValueList: RoleTable[]
  role_data_list: DataRightsRow[]
  book_id: number
  book_name: string
  encryptKey: string
  /** 0 no lock, 1 command password, 2 or 3 fingerprint. */
  secure_login_mode: number
  /** 1 after a sign-in with a password that the company's administrators may know. */
  is_confined?: 0 | 1
  /** 1 while the user has yet to choose among several companies: the book is then only the first of any. */
  needs_company?: 0 | 1
}
