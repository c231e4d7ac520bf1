import { attachmentActions } from '@/protocol/attachments'
import { FILE_ROUTES, uploadToken } from '@/server/engines/attachments'
import { action } from '@/server/http/action'

export const getAttachServiceInfo = action(attachmentActions.GetAttachServiceInfo, {
  right: 'none',
  run: ({ book, key, origin }) => ({ Token: uploadToken(key, book.id), FileServiceUrl: origin + FILE_ROUTES.upload }),
})
