/** Sends one file to the file service, which stands apart from the back end and takes no part in its failover. */
import { config } from '@/app/core/config'
import { loadFileService } from '@/app/core/file-service'
import { leaveIfTurnedAway } from '@/app/core/http'
import { getFileServiceUrl, getGlobalUserInfo, getUploadToken } from '@/app/core/session'
import { uploadFile } from '@/app/platform/transport'
import type { UploadReply } from '@/protocol/company/attachments'

export interface UploadOptions {
  /** Always said for a picture; for a file only when it holds. */
  isPublic?: boolean
  headers?: Record<string, string>
  timeout?: number
  onProgress?(percent: number): void
}

/** The stored path, or none, with the service's reason if it gave one. */
export type Uploaded = { path: string } | { path?: undefined; message: string }

function readReply(text: string): Partial<UploadReply> {
  try {
    return JSON.parse(text) ?? {}
  } catch {
    return {}
  }
}

export async function uploadAttachment(file: File, { isPublic, ...sending }: UploadOptions = {}): Promise<Uploaded> {
  if (!getFileServiceUrl()) await loadFileService()
  const address = getFileServiceUrl()
  if (!address) return { message: '' }
  const user = getGlobalUserInfo()
  const fields = {
    action: 'UploadAttach',
    appAccount: config.appAccount,
    appPassword: config.appPassword,
    userId: user?.UserId,
    encryptKey: user?.encryptKey,
    token: getUploadToken(),
    public: isPublic === undefined ? undefined : Number(isPublic),
  }
  const { text } = await uploadFile(address, fields, { name: 'attach', file }, sending)
  const { ReturnValue, ReturnMessage = '', AttachPath } = readReply(text)
  leaveIfTurnedAway({ ReturnMessage }, user ?? {})
  return ReturnValue === 'true' && AttachPath
    ? { path: AttachPath }
    : { message: ReturnValue === 'true' ? '' : ReturnMessage }
}
