import { FinanceServiceUrl } from '@/domain/services'
import { storage } from '@/app/platform/storage'
import { postHttp } from './http'
import { accepted } from './replies'

/** Asks for the file service's address and token: early on the home tab, and again for an upload that finds none. */
export async function loadFileService(): Promise<void> {
  const reply = await accepted(postHttp(FinanceServiceUrl, { action: 'GetAttachServiceInfo' }), { tell: false })
  if (!reply) return
  storage.set('Token', reply.Token)
  storage.set('FileServiceUrl', reply.FileServiceUrl)
}
