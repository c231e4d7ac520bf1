/** A file is always handed over as a download, never shown as a page of the app. */
import { download } from '@/app/platform/device/download'
import { saveFile, webAddress } from '@/app/platform/device/links'
import { showToast, withLoading } from '@/app/platform/feedback'
import type { Attachment } from '@/protocol/company/attachments'

type StoredFile = Pick<Attachment, 'file_name' | 'file_path'>

/** Rejects unless the file has arrived whole. */
export async function saveAttachment({ file_name, file_path }: StoredFile, signal?: AbortSignal): Promise<void> {
  const address = webAddress(file_path)
  if (!address) throw new Error(`Not a web address: ${file_path}`)
  saveFile(await download(address, undefined, signal), file_name || '附件')
}

export async function openFile(file: StoredFile): Promise<void> {
  await withLoading(saveAttachment(file)).catch(() => showToast('文件下载失败'))
}
