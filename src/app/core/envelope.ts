/** The request envelope, and the way of one form to the back end. The app's pages go through `http.ts`. */
import { postForm } from '@/app/platform/transport'
import type { ServiceFile } from '@/protocol/declare'
import type { UserInfo } from '@/protocol/identity/sign-in'
import { CLIENT_TYPE, config } from './config'
import { createFailover } from './failover'
import { getGlobalUserInfo, globalData } from './session'

const ATTEMPT_TIMEOUT_MS = 6_000_000
const APP_TYPES: Record<number, number> = { [CLIENT_TYPE.other]: 3, [CLIENT_TYPE.ios]: 5 }
const OTHER_APP_TYPE = 7

export type Identity = Pick<UserInfo, 'UserId' | 'encryptKey' | 'book_id'>

export function envelopeFields(user: Identity | undefined = getGlobalUserInfo()) {
  return {
    appAccount: config.appAccount,
    appPassword: config.appPassword,
    apptype: APP_TYPES[config.app_client_type] ?? OTHER_APP_TYPE,
    phone_brand: globalData.PhoneBrand,
    version: config.app_version,
    ...(user && { userId: user.UserId, encryptKey: user.encryptKey, book_id: user.book_id }),
  }
}

const withFailover = createFailover(config)

/** Gives the text of the reply, and rejects when the back end cannot be reached. */
export function sendForm(service: ServiceFile, form: object, headers: Record<string, string> = {}): Promise<string> {
  return withFailover((root) => postForm(root + service, { ...form }, { headers, timeout: ATTEMPT_TIMEOUT_MS }))
}
