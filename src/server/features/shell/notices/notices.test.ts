import { expect, test } from 'vitest'
import { UserServiceUrl } from '@/domain/services'
import { sendNotice } from '@/server/engines/notices'
import { useTestServer, type Member } from '@/server/testing'

const server = useTestServer()

const list = (reader: Member, keyword?: string) => reader.ok(UserServiceUrl, { action: 'GetMessageList', keyword })

test("a reader searches, opens and marks his own notices, and nobody else's", async () => {
  const owner = await server.register()
  const reader = await server.addMember(owner, { grants: {} })
  sendNotice(owner.book, [reader.userId], { title: '抄送：支出', text: '请补发票' })
  sendNotice(owner.book, [reader.userId], { title: '抄送：收入', text: '同意' })

  const found = await list(reader, '发票')
  expect(found).toMatchObject({ UnReadCount: 2, MessageList: [{ title: '抄送：支出', is_read: 0 }] })
  const open = { action: 'GetMessageInfo', messageId: Number(found.MessageList[0]?.id) } as const
  await owner.refused(UserServiceUrl, open)
  expect((await reader.ok(UserServiceUrl, open)).MessageInfo.content).toBe('<p>请补发票</p>')
  expect(await list(reader)).toMatchObject({ UnReadCount: 1, MessageList: [{ is_read: 0 }, { is_read: 1 }] })

  await reader.ok(UserServiceUrl, { action: 'AllMessageRead' })
  expect([(await list(reader)).UnReadCount, (await list(owner)).UnReadCount]).toEqual([0, 1])
})
