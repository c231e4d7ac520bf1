import { z } from 'zod'
import { AppServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { paging } from '../fields'

/** Every field is text; the flags are "true" or "false". */
export interface VersionInfo {
  NeedUpdate: string
  /** Anything but "false" forces the upgrade. */
  IsForceUpdate: string
  /** Empty means "pkg", a whole installation package. */
  UpdateType: string
  UpdateLog: string
  DownloadUrl: string
  CallTel: string
  WxNumber: string
  IsLoginShowDialog: string
  IsHomeShowDialog: string
}

interface VersionRow {
  version_name: string
  add_time: string
  update_log: string
}

export const upgradeActions = declareActions(AppServiceUrl, {
  /** Judges by the version in the envelope. */
  UpdateApp: { request: z.object({}), reply: reply<{ VersionInfo: VersionInfo }>() },
  GetVersionList: { request: z.object(paging), reply: reply<{ VersionList: VersionRow[] }>() },
})

declare module '../declare' {
  interface AppService extends Declared<typeof upgradeActions> {}
}
