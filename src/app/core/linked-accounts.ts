/** The accounts that this phone can switch between without a password. The list never leaves the phone. */
import { storage } from '@/app/platform/storage'
import type { UserInfo } from '@/protocol/identity/sign-in'

export type LinkedAccount = Omit<UserInfo, 'RoleValueList' | 'role_data_list'> & { company_name?: string }

declare module '@/app/platform/storage' {
  interface Stored {
    SwitchAccountList: LinkedAccount[]
  }
}

export function linkedAccounts(): LinkedAccount[] {
  const list = storage.get('SwitchAccountList')
  return Array.isArray(list) ? list : []
}

/** Replaces the entry of the same phone number, or adds one. */
export function linkAccount({ RoleValueList: _rights, role_data_list: _dataRights, ...account }: UserInfo): void {
  const list = linkedAccounts()
  const place = list.findIndex(({ UserName }) => UserName === account.UserName)
  list[place < 0 ? list.length : place] = account
  storage.set('SwitchAccountList', list)
}

export function refreshLinkedAccount(user: UserInfo): void {
  if (linkedAccounts().some(({ UserName }) => UserName === user.UserName)) linkAccount(user)
}

export function unlinkAccount(account: LinkedAccount): void {
  const others = linkedAccounts().filter(({ UserName }) => UserName !== account.UserName)
  storage.set('SwitchAccountList', others)
}
