import { expect, test } from 'vitest'
import { UserServiceUrl } from '@/domain/services'
import { inTransaction } from '@/server/db/connection'
import { writeLog } from '@/server/engines/log'
import { useTestServer } from '@/server/testing'

const server = useTestServer()

test('asked for without pages, the log gives its newest thousand entries', async () => {
  const { caller, ok } = await server.register()
  inTransaction(server.db, () => {
    for (let nth = 1; nth <= 1001; nth++) writeLog(caller, { operation: '新增', detail: String(nth) })
  })
  const { LogList } = await ok(UserServiceUrl, { action: 'GetLogList' })

  expect([LogList.length, LogList[0]?.remark, LogList.at(-1)?.remark]).toEqual([1000, '1001', '2'])
})
