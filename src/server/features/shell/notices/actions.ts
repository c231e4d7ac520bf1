/** None of these needs a right: each reaches only the caller's own notices. */
import { bit } from '@/domain/bit'
import { noticeActions, type NoticeRow } from '@/protocol/shell/notices'
import { markAllNoticesRead, noticeHtml, noticePage, openNotice, unreadNoticeCount } from '@/server/engines/notices'
import { action } from '@/server/http/action'

export const getMessageList = action(noticeActions.GetMessageList, {
  right: 'none',
  run: (caller, request) => ({
    MessageList: noticePage(caller, request).map(({ id, title, isRead, createdAt }): NoticeRow => ({
      id,
      title,
      is_read: bit(isRead),
      post_time: createdAt,
    })),
    UnReadCount: unreadNoticeCount(caller),
  }),
})

export const getMessageInfo = action(noticeActions.GetMessageInfo, {
  right: 'none',
  run(caller, { messageId }) {
    const notice = openNotice(caller, messageId)
    return { MessageInfo: { title: notice.title, content: noticeHtml(notice) } }
  },
})

export const allMessageRead = action(noticeActions.AllMessageRead, { right: 'none', run: markAllNoticesRead })
