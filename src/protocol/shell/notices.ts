/** The notices of the signed-in user. */
import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { id, paging, text } from '../fields'

export interface NoticeRow {
  id: number
  title: string
  is_read: 0 | 1
  post_time: string
}

export const noticeActions = declareActions(UserServiceUrl, {
  GetMessageList: {
    request: z.object({ ...paging, keyword: text('关键词') }),
    /** `UnReadCount` covers all of the user's notices, whatever is searched for. */
    reply: reply<{ MessageList: NoticeRow[]; UnReadCount: number }>(),
  },
  GetMessageInfo: {
    request: z.object({ messageId: id('通知') }),
    /** `content` is HTML. */
    reply: reply<{ MessageInfo: { title: string; content: string } }>(),
  },
  AllMessageRead: { request: z.object({}), reply: reply() },
})

declare module '../declare' {
  interface UserService extends Declared<typeof noticeActions> {}
}
