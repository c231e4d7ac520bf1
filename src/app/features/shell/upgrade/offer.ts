/** What the back end's word on the newest release means for the user. */
import { defaultContacts } from '@/app/core/config'
import { webAddress } from '@/app/platform/device/links'
import type { VersionInfo } from '@/protocol/shell/upgrade'

const SHOWN_BY = { login: 'IsLoginShowDialog', home: 'IsHomeShowDialog' } as const

export type UpgradeScreen = keyof typeof SHOWN_BY

export interface UpgradeOffer {
  notes: string
  url: URL
  isWholePackage: boolean
  isForced: boolean
  tel: string
  wechat: string
}

/** A package is taken only over HTTPS or from the back end's own origin. */
function trustedAddress(address: string, apiRoot: string): URL | undefined {
  const url = webAddress(address, apiRoot)
  return url?.protocol === 'https:' || url?.origin === webAddress(apiRoot)?.origin ? url : undefined
}

export function upgradeOffer(
  info: Partial<VersionInfo>,
  screen: UpgradeScreen,
  apiRoot: string,
): UpgradeOffer | 'badAddress' | undefined {
  if (info.NeedUpdate !== 'true' || info[SHOWN_BY[screen]] !== 'true') return undefined
  const url = trustedAddress(info.DownloadUrl ?? '', apiRoot)
  if (!url) return 'badAddress'
  return {
    notes: (info.UpdateLog ?? '').replaceAll('\\n', '\n'),
    url,
    isWholePackage: (info.UpdateType || 'pkg') === 'pkg',
    isForced: info.IsForceUpdate !== 'false',
    tel: info.CallTel || defaultContacts.Tel1,
    wechat: info.WxNumber || defaultContacts.Tel1,
  }
}
