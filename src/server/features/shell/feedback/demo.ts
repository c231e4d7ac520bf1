import { FeedbackServiceUrl } from '@/domain/services'
import { now } from '@/server/db/clock'
import { demoStep } from '@/server/demo'
import { feedbackReplies } from './tables'

export default [
  demoStep('finish', async ({ owner }) => {
    async function discuss(remark: string, answer: string) {
      const { feedback_id } = await owner.ok(FeedbackServiceUrl, {
        action: 'SaveFeedback',
        remark,
        category_name: '意见',
      })
      owner.book.db.insert(feedbackReplies).values({ feedbackId: feedback_id, content: answer, createdAt: now() }).run()
      return { feedback_id }
    }

    const resolved = await discuss(
      '封账日期选错了，还能改吗？',
      '可以。在封账页点右上角“记录”，撤销选错的那一次，再重新封账。',
    )
    await owner.ok(FeedbackServiceUrl, { action: 'GetFeedbackInfo', ...resolved })
    await owner.ok(FeedbackServiceUrl, { action: 'ReplyFeedback', content: '已经改好了，谢谢。', ...resolved })
    await owner.ok(FeedbackServiceUrl, { action: 'ResolveFeedback', ...resolved })
    await discuss(
      '新开了一家分店，往来单位要重新录一遍吗？',
      '不用。在账套管理里选择“复制账套数据”，勾选往来单位即可。',
    )
  }),
]
