/** A document's annexes: its attachments and its custom fields. */
import type { AttachmentLists } from '@/protocol/company/attachments'
import type { CustomFieldParams } from '@/protocol/company/custom-fields'
import type { Caller } from '../access'
import { attachmentsOf, saveAttachments } from '../attachments'
import { customFieldsOf, saveCustomFields } from '../custom-fields'
import type { DocumentKind } from './kinds'

type Annexed = Pick<DocumentKind, 'attachments' | 'channel' | 'customFieldRules'>

export type AnnexForm = AttachmentLists & CustomFieldParams<unknown>

export function saveAnnexes(caller: Caller, kind: Annexed, id: number, form: AnnexForm): void {
  if (kind.attachments) saveAttachments(caller, { kind: kind.attachments, id }, form)
  if (kind.channel) saveCustomFields(caller.book, kind.channel, id, form, kind.customFieldRules)
}

/** As a detail sends them. */
export function annexesOf(caller: Caller, { channel }: Annexed, id: number) {
  return { attach_list: attachmentsOf(caller, id), attribute_list: customFieldsOf(caller.book, id, channel) }
}
