import { attachmentActions } from '@/protocol/company/attachments'
import { attachmentPage, FILE_ROUTES, uploadToken } from '@/server/engines/attachments'
import { action } from '@/server/http/action'

export const getAttachServiceInfo = action(attachmentActions.GetAttachServiceInfo, {
  right: 'none',
  run: ({ book, key, origin }) => ({ Token: uploadToken(key, book.id), FileServiceUrl: origin + FILE_ROUTES.upload }),
})

export const getAttachList = action(attachmentActions.GetAttachList, {
  right: ['attach_list', 'show'],
  run: attachmentPage,
})
