import { storage } from '@/app/platform/storage'
import type { OpenPicker } from '@/app/ui/picker/channel'

/** A document is too long for an address, so it reaches the editor's page through here. */
export const EDITED_HTML = '__erp_ue_editor_html__'

declare module '@/app/platform/storage' {
  interface Stored {
    [EDITED_HTML]: string
  }
}

/** Gives the HTML that the user confirmed on the editor's page, and otherwise the one it was given. */
export async function editText(pick: OpenPicker, html: string, title = '编辑文本合同'): Promise<string> {
  storage.set(EDITED_HTML, html)
  const answer = await pick('erpUEditor', { returnType: 'editor_content', title })
  storage.remove(EDITED_HTML)
  return answer?.html ?? html
}
