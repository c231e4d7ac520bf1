/** A file is always handed over as a download, never shown as a page of the app. */
import { download } from '@/app/platform/device/download'
import { saveFile, webAddress } from '@/app/platform/device/links'
import { showToast, withLoading } from '@/app/platform/feedback'
import type { Attachment } from '@/protocol/company/attachments'

type StoredFile = Pick<Attachment, 'file_name' | 'file_path'>

/** Rejects unless the file has arrived whole. */
async function contentOf({ file_path }: StoredFile, signal?: AbortSignal): Promise<Blob> {
  const address = webAddress(file_path)
  if (!address) throw new Error(`Not a web address: ${file_path}`)
  return download(address, undefined, signal)
}

const save = ({ file_name }: StoredFile, content: Blob) => saveFile(content, file_name || '附件')

/** Rejects unless the file has been handed over. */
export async function saveAttachment(file: StoredFile, signal: AbortSignal): Promise<void> {
  const outcome = await save(file, await contentOf(file, signal))
  if (outcome === 'cancelled') throw new Error('The file was not saved')
}

export async function openFile(file: StoredFile): Promise<void> {
  const content = await withLoading(contentOf(file)).catch(() => showToast('文件下载失败'))
  // An iPhone opens its share sheet only soon after a tap. The next one is in time, since the file has come by then.
  if (content) await save(file, content).catch(() => showToast('文件未能保存，请再点一次，或在浏览器里打开本应用'))
}
