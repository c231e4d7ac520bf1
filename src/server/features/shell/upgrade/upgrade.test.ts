import { expect, test } from 'vitest'
import { AppServiceUrl } from '@/domain/services'
import { now } from '@/server/db/clock'
import { useTestServer } from '@/server/testing'
import { releases } from './tables'

const server = useTestServer()

async function offeredTo(version: string) {
  const { APP_ACCOUNT: appAccount, APP_PASSWORD: appPassword } = server.config
  return server.send(AppServiceUrl, { action: 'UpdateApp', appAccount, appPassword, version })
}

test('the newest release is offered, and is forced on those who have missed a forced one', async () => {
  const published = [{ version: '1.2', notes: '最新' }, { version: '1.17', isForced: true }, { version: '1.16' }]
  server.db
    .insert(releases)
    .values(published.map((release) => ({ ...release, name: release.version, createdAt: now() })))
    .run()

  expect(await offeredTo('1.16')).toMatchObject({
    VersionInfo: { NeedUpdate: 'true', IsForceUpdate: 'true', UpdateLog: '最新' },
  })
  expect(await offeredTo('1.17')).toMatchObject({ VersionInfo: { NeedUpdate: 'true', IsForceUpdate: 'false' } })
  expect(await offeredTo('1.20')).toMatchObject({ VersionInfo: { NeedUpdate: 'false' } })
  expect(await offeredTo('new')).toMatchObject({ ReturnValue: 'false', ReturnMessage: '版本号不正确' })
})
