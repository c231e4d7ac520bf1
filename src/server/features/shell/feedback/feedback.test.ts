import { expect, test } from 'vitest'
import { FeedbackServiceUrl as Feedback } from '@/domain/services'
import { now } from '@/server/db/clock'
import { recordUpload } from '@/server/engines/attachments'
import { useTestServer } from '@/server/testing'
import { feedbackReplies } from './tables'

const server = useTestServer()

test('a thread is its author’s alone, and goes from waiting through answered to closed', async () => {
  const owner = await server.register()
  const colleague = await server.addMember(owner)
  const row = async () => (await owner.ok(Feedback, { action: 'GetFeedbackList' })).FeedbackList[0]
  const request = {
    action: 'SaveFeedback',
    remark: '打不开',
    category_name: '意见',
    album_filepath: '/files/a.png',
  } as const
  expect(await owner.refused(Feedback, request)).toContain('附件不存在')
  recordUpload(owner.book, { storedName: 'a.png', size: 1 })
  const { feedback_id } = await owner.ok(Feedback, request)
  expect(await row()).toMatchObject({ status_cn: '待回复', read_status: '已读' })
  expect(await colleague.refused(Feedback, { action: 'GetFeedbackInfo', feedback_id })).toBe('反馈不存在')

  server.db.insert(feedbackReplies).values({ feedbackId: feedback_id, content: '请重试', createdAt: now() }).run()
  expect(await row()).toMatchObject({ status_cn: '已回复', read_status: '未读' })
  const reply = { action: 'ReplyFeedback', feedback_id, content: '好了' } as const
  await owner.ok(Feedback, reply)
  await owner.ok(Feedback, { action: 'ResolveFeedback', feedback_id })
  expect((await owner.ok(Feedback, { action: 'GetFeedbackInfo', feedback_id })).FeedbackInfo).toMatchObject({
    image_list: [{ image_path: expect.stringMatching(/^http.*a\.png$/) }],
    reply_list: [{ is_blz_manager: 1 }, { is_blz_manager: 0, content: '好了' }],
    action_list: { resolve: '0' },
  })
  expect(await row()).toMatchObject({ status_cn: '已解决', read_status: '已读' })
  expect(await owner.refused(Feedback, reply)).toBe('该反馈已解决')
})
