/** The signed-in user and their settings: in memory for this run, and in storage for the next. */
import { shallowReactive } from 'vue'
import { storage } from '@/app/platform/storage'
import type { CompanyInfo, ErpSetInfo, UserSetting } from '@/domain/settings'
import type { UserInfo } from '@/protocol/identity/sign-in'
import { linkedAccounts } from './linked-accounts'

declare module '@/app/platform/storage' {
  interface Stored {
    /** The account that was used last, in any tab. */
    UserInfo: UserInfo
    UserSetting: UserSetting
    companyInfo: CompanyInfo
    erpSetInfo: ErpSetInfo
    /** The file service's upload token and address. */
    Token: string
    FileServiceUrl: string
  }
}

interface GlobalData {
  /** Set only by a sign-in of this run; a stored record grants no rights until it has been resumed. */
  CommonUserInfo: UserInfo | undefined
  PhoneBrand: string
  /** Counts the changes of user or book, so that a reply can be told to be from before the last one. */
  era: number
}

export const globalData = shallowReactive<GlobalData>({ CommonUserInfo: undefined, PhoneBrand: '', era: 0 })

/** What the phone holds of this user, in whichever tab they signed in. Nothing once it has signed them out. */
export function storedAccount(userId: number | undefined) {
  return [storage.get('UserInfo'), ...linkedAccounts()].find((account) => account?.UserId === userId)
}

/**
 * Phones reload a tab that was out of sight by themselves. It comes back to the user and the book that it showed, though
 * another tab may have gone over to others since. Only if the phone has signed that user out, it follows the other tab.
 */
function storedUser(): UserInfo | undefined {
  const shown = storage.get('shownBook')
  const own = storedAccount(shown?.UserId)
  return own ? { RoleValueList: [], role_data_list: [], ...own, ...shown } : storage.get('UserInfo')
}

export function getGlobalUserInfo(): UserInfo | undefined {
  return globalData.CommonUserInfo ?? storedUser()
}

/** The user's defaults together with the book's settings. */
export function getGlobalUserSetting(): UserSetting | undefined {
  return storage.get('UserSetting')
}

export const getUserId = () => getGlobalUserInfo()?.UserId ?? ''
export const getEncryptKey = () => getGlobalUserInfo()?.encryptKey ?? ''
export const getBookId = () => getGlobalUserInfo()?.book_id ?? ''
export const getUploadToken = () => storage.get('Token') ?? ''
export const getFileServiceUrl = () => storage.get('FileServiceUrl') ?? ''
