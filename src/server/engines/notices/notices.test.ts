import { assert, expect, test } from 'vitest'
import { useTestServer } from '@/server/testing'
import { markAllNoticesRead, noticeHtml, noticePage, openNotice, sendNotice, unreadNoticeCount } from '.'

const server = useTestServer()

test('each reader has one copy, which only they can find and read', async () => {
  const owner = await server.register()
  const clerk = await server.addMember(owner)
  sendNotice(owner.book, [owner.userId, clerk.userId, clerk.userId], { title: '折扣100%', text: '<b>甲</b>\n乙' })
  const unread = () => [owner, clerk].map(({ caller }) => unreadNoticeCount(caller))
  const [notice, ...others] = noticePage(owner.caller, { keyword: '%', pageIndex: 1, pageSize: 20 })
  assert(notice)

  expect(others).toEqual([])
  expect(unread()).toEqual([2, 1])
  expect(() => openNotice(clerk.caller, notice.id)).toThrow('通知不存在')
  expect(noticeHtml(openNotice(owner.caller, notice.id))).toBe('<p>&#60;b&#62;甲&#60;/b&#62;</p><p>乙</p>')
  expect(unread()).toEqual([1, 1])
  markAllNoticesRead(owner.caller)
  expect(unread()).toEqual([0, 1])
})
