import { z } from 'zod'
import { FeedbackServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { id, optionalId, paging, requiredText, text } from '../fields'

export interface FeedbackRow {
  id: number
  user_name: string
  read_status: '未读' | '已读'
  content: string
  add_time: string
  category_name: string
  status_cn: string
}

export interface FeedbackMessage {
  add_time: string
  content: string
  image_list: { image_path: string }[]
}

export interface FeedbackInfo extends FeedbackMessage {
  status_cn: string
  reply_list: (FeedbackMessage & { is_blz_manager: 0 | 1 })[]
  action_list: { resolve: '0' | '1' }
}

const MAX_LENGTH = 5000
const feedback_id = id('反馈')
/** Comma-joined addresses of uploaded pictures. */
const album_filepath = text('图片', MAX_LENGTH)

export const feedbackActions = declareActions(FeedbackServiceUrl, {
  GetFeedbackList: { request: z.object(paging), reply: reply<{ FeedbackList: FeedbackRow[] }>() },
  /** Also marks the replies as read. */
  GetFeedbackInfo: { request: z.object({ feedback_id }), reply: reply<{ FeedbackInfo: FeedbackInfo }>() },
  SaveFeedback: {
    request: z.object({
      remark: requiredText('问题描述', MAX_LENGTH),
      album_filepath,
      contact: text('联系方式', 100),
      category_id: optionalId('反馈类型'),
      category_name: requiredText('反馈类型', 20),
      title: text('标题', 100),
    }),
    reply: reply<{ feedback_id: number }>(),
  },
  ReplyFeedback: {
    request: z.object({ content: requiredText('回复内容', MAX_LENGTH), album_filepath, feedback_id }),
    reply: reply(),
  },
  ResolveFeedback: { request: z.object({ feedback_id }), reply: reply() },
})

declare module '../declare' {
  interface FeedbackService extends Declared<typeof feedbackActions> {}
}
