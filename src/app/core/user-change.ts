/**
 * Every change of the signed-in user goes through here, so that memory, storage and the linked accounts always agree
 * and nothing of one user or book is left for the next.
 */
import { watch } from 'vue'
import { isInsideApp, navigateTo, reLaunch, switchTab } from '@/app/platform/navigation'
import { PHONE_KEYS, raiseFlags, storage, type RefreshFlag } from '@/app/platform/storage'
import { UserServiceUrl } from '@/domain/services'
import type { UserInfo } from '@/protocol/identity/sign-in'
import { envelopeFields, sendForm, type Identity } from './envelope'
import { linkAccount, linkedAccounts, refreshLinkedAccount, unlinkAccount } from './linked-accounts'
import { getEncryptKey, getGlobalUserInfo, globalData, storedAccount } from './session'

declare module '@/app/platform/storage' {
  interface Stored {
    lastUserName: string
  }
}

const TAB_FLAGS = ['sync_income_bill', 'sync_spend_bill', 'sync_statistic_summary', 'sync_index_type'] as const

interface Change {
  survivors: readonly string[]
  flags: readonly RefreshFlag[]
}

/** For each change: the storage keys that survive it, and the flags that make the tabs reload. */
const CHANGES = {
  book: { survivors: PHONE_KEYS, flags: [] },
  account: { survivors: ['SwitchAccountList'], flags: [...TAB_FLAGS, 'sync_index_home_module'] },
  logout: { survivors: [], flags: TAB_FLAGS },
  phoneNumber: { survivors: [], flags: [] },
} satisfies Record<string, Change>

/** For a key that the phone is about to forget. Nobody waits for it. */
function endSignIn(account: Identity) {
  void sendForm(UserServiceUrl, { action: 'EndLogin', ...envelopeFields(account) }).catch(() => {})
}

/** Of every account that the phone knows, also from its other tabs. */
function endSignIns() {
  const accounts = [getGlobalUserInfo(), storage.get('UserInfo'), ...linkedAccounts()]
  const byKey = new Map(accounts.map((account) => [account?.encryptKey, account]))
  for (const account of byKey.values()) if (account) endSignIn(account)
}

function leaveBehind(change: keyof typeof CHANGES) {
  const { survivors, flags }: Change = CHANGES[change]
  if (!survivors.includes('SwitchAccountList')) endSignIns()
  globalData.era++
  globalData.CommonUserInfo = undefined
  storage.clear(survivors)
  raiseFlags(...flags)
}

/** A newer record of the same user in the same book, as a resumed sign-in or a new password brings it. */
export function keepUser(user: UserInfo): void {
  // The upload token is good only with the key that it was made for.
  if (user.encryptKey !== getEncryptKey()) storage.remove('FileServiceUrl')
  globalData.CommonUserInfo = user
  storage.enterBook({ UserId: user.UserId, book_id: user.book_id })
  storage.set('UserInfo', user)
  refreshLinkedAccount(user)
}

/**
 * A tab works with the key that the phone holds for its user. A new password in another tab brings a new one. A sign-out
 * there takes it away, even if the phone had no signal to tell the back end; if that user signs in again, the tab goes on.
 */
watch(
  () => [storage.get('UserInfo'), linkedAccounts()],
  () => {
    const user = globalData.CommonUserInfo
    const encryptKey = storedAccount(user?.UserId)?.encryptKey ?? ''
    if (!user || encryptKey === user.encryptKey) return
    storage.remove('FileServiceUrl')
    globalData.CommonUserInfo = { ...user, encryptKey }
  },
  { flush: 'sync' },
)

/** After the company or the current book has been given another name. */
export function rename(names: Partial<Pick<UserInfo, 'CompanyName' | 'book_name'>>): void {
  const company = storage.get('companyInfo')
  if (company && names.CompanyName) storage.set('companyInfo', { ...company, company_name: names.CompanyName })
  const user = globalData.CommonUserInfo
  if (user?.encryptKey) keepUser({ ...user, ...names })
}

/** A fresh sign-in or a registration. It inherits nothing from another user, least of all their linked accounts. */
export function signIn(user: UserInfo): void {
  const earlier = getGlobalUserInfo()
  if (earlier?.UserId !== user.UserId) leaveBehind('logout')
  else if (earlier.book_id !== user.book_id) leaveBehind('book')
  // The sign-in that was to be resumed may still be answered.
  else globalData.era++
  // An administrator can set an employee's password and use it on the employee's phone.
  if (user.is_confined) storage.remove('SwitchAccountList')
  keepUser(user)
}

/** Another book or company of the same user, or the current book after it was cleared. */
export function enterBook(user: UserInfo): void {
  leaveBehind('book')
  keepUser(user)
}

/** Goes over to another account, which is linked to this phone from then on. */
export function enterAccount(user: UserInfo): void {
  leaveBehind('account')
  linkAccount(user)
  keepUser(user)
}

/** Resumes the sign-in afresh, as every start of the app does. */
export function startAgain(): Promise<void> {
  globalData.era++
  globalData.CommonUserInfo = undefined
  return reLaunch('login')
}

/** Where a sign-in leads: to the home tab or, while one of several companies has yet to be chosen, to their list. */
export async function openStart(): Promise<void> {
  if (!getGlobalUserInfo()?.needs_company) await switchTab('home')
  // The tabs of the user before must not lie beneath the list.
  else if (isInsideApp()) await startAgain()
  else await navigateTo('companyManage')
}

/** Forgets the user and starts again at the sign-in page. */
export function signOut(reason: 'logout' | 'cancellation' | 'phoneNumber'): Promise<void> {
  leaveBehind(reason === 'cancellation' ? 'logout' : reason)
  return reLaunch('login', reason === 'logout' ? { from_logout: 1 } : {})
}

/** For whoever chooses no company: back to an account that was linked before, or else to a fresh sign-in. */
export function withdraw(user: UserInfo): Promise<void> {
  const earlier = linkedAccounts().find(({ UserName }) => UserName !== user.UserName)
  if (!earlier) return signOut('logout')
  endSignIn(user)
  unlinkAccount(user)
  leaveBehind('account')
  storage.set('UserInfo', { ...earlier, RoleValueList: [], role_data_list: [] })
  return startAgain()
}
