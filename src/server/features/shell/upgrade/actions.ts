import { desc } from 'drizzle-orm'
import { decimal, parseDecimal } from '@/domain/money'
import { upgradeActions } from '@/protocol/shell/upgrade'
import { contactsOf } from '@/server/config'
import { refuse } from '@/server/db/refusal'
import { pageOf } from '@/server/db/search'
import { action, publicAction } from '@/server/http/action'
import { releases } from './tables'

export const updateApp = publicAction(upgradeActions.UpdateApp, {
  run({ db, config, appVersion }) {
    const installed = parseDecimal(appVersion) ?? refuse('版本号不正确')
    const newer = db
      .select()
      .from(releases)
      .all()
      .filter((release) => installed.lt(decimal(release.version)))
    const [newest] = newer.toSorted((a, b) => decimal(b.version).cmp(decimal(a.version)))
    const contacts = contactsOf(config)
    return {
      VersionInfo: {
        NeedUpdate: String(newest !== undefined),
        // A forced release stays forced for those who have not got it, whatever has come out since.
        IsForceUpdate: String(newer.some((release) => release.isForced)),
        UpdateType: newest?.packageKind ?? '',
        UpdateLog: newest?.notes ?? '',
        DownloadUrl: newest?.downloadUrl ?? '',
        CallTel: contacts.Tel1,
        WxNumber: contacts.Wechat,
        IsLoginShowDialog: String(newest?.promptsAtLogin ?? false),
        IsHomeShowDialog: String(newest?.promptsAtHome ?? false),
      },
    }
  },
})

export const getVersionList = action(upgradeActions.GetVersionList, {
  right: 'none',
  run({ db }, paging) {
    const { limit, offset } = pageOf(paging)
    const versions = db
      .select({ version_name: releases.name, add_time: releases.createdAt, update_log: releases.notes })
      .from(releases)
      .orderBy(desc(releases.createdAt), desc(releases.id))
    return { VersionList: versions.limit(limit).offset(offset).all() }
  },
})
