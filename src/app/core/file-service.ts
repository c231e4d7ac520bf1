import { FinanceServiceUrl } from '@/domain/services'
import { storage } from '@/app/platform/storage'
import { postHttp } from './http'
import { accepted } from './replies'

/** Asks where files are sent, and with what token. The home tab does so early; an upload that finds no address, again. */
export async function loadFileService(): Promise<void> {
  const reply = await accepted(postHttp(FinanceServiceUrl, { action: 'GetAttachServiceInfo' }), { tell: false })
  if (!reply) return
  storage.set('Token', reply.Token)
  storage.set('FileServiceUrl', reply.FileServiceUrl)
}
