/** The records that other pages read from storage. A switch of book empties it, so the home tab fetches them anew. */
import { watch } from 'vue'
import { postHttp } from '@/app/core/http'
import { createRounds } from '@/app/core/latest'
import { accepted } from '@/app/core/replies'
import { getGlobalUserSetting } from '@/app/core/session'
import { emit } from '@/app/platform/events'
import { inTime } from '@/app/platform/in-time'
import { pause } from '@/app/platform/pause'
import { storage } from '@/app/platform/storage'
import { M_REFRESH_TYPE } from '@/domain/refresh-events'
import { UserServiceUrl } from '@/domain/services'
import { erpSetInfoOf, type CompanyInfo } from '@/domain/settings'

const RETRY_MS = 2000

const companyRounds = createRounds()
const settingRounds = createRounds()

function storeCompany(company: CompanyInfo): void {
  storage.set('companyInfo', company)
  storage.set('erpSetInfo', erpSetInfoOf(company))
  emit(M_REFRESH_TYPE.Mine_Page_Refresh, { return_type: 'home_refresh' })
}

export async function loadCompany(): Promise<CompanyInfo | undefined> {
  const isLatest = companyRounds.begin()
  const reply = await accepted(postHttp(UserServiceUrl, { action: 'GetCompanyInfo' }), { offline: false })
  if (!reply || !isLatest()) return undefined
  storeCompany(reply.CompanyInfo)
  return reply.CompanyInfo
}

/** Gives false if the back end could not be reached. */
export async function loadUserSetting(telling: { tell?: false } = {}): Promise<boolean> {
  const isLatest = settingRounds.begin()
  const request = postHttp(UserServiceUrl, { action: 'GetUserSetting' })
  const reply = await accepted(request, { ...telling, offline: false })
  // While there are none, an earlier reply is good as well.
  if (reply && (isLatest() || !getGlobalUserSetting())) storage.set('UserSetting', reply.UserSetting)
  return request.then(
    () => true,
    () => false,
  )
}

let awaited: Promise<unknown> | undefined

/** The home tab has told of a refusal, which each further page would only repeat. */
async function askUntilAnswered() {
  while (!(await loadUserSetting({ tell: false })) && awaited) await pause(RETRY_MS)
}

/**
 * A form that opens without the settings never asks for what the book requires. So while they are missing, this asks
 * for them, and gives a promise that settles when they have come, been refused or taken too long.
 */
export function missingSettings(): Promise<unknown> | undefined {
  if (getGlobalUserSetting()) return undefined
  const arrive = () => new Promise((resolve) => watch(getGlobalUserSetting, resolve, { once: true, flush: 'sync' }))
  awaited ??= inTime(Promise.race([arrive(), askUntilAnswered()]))
    .catch(() => {})
    .finally(() => (awaited = undefined))
  return awaited
}
