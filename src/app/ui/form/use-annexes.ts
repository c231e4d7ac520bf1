/** What goes with a document besides its own values: the book's custom fields, and attachments. */
import type { AttributeChannel } from '@/domain/codes'
import type { StoredAttachment } from '../attachments/attachment-entries'
import { useAttachments } from '../attachments/use-attachments'
import { useCustomFields } from './use-custom-fields'

interface AnnexOptions {
  /** Of the custom fields; without it there are none. */
  channel: AttributeChannel | undefined
  furtherChannel?: AttributeChannel
  /** The record being edited, whose values the custom fields come with. */
  id?: number | string
}

/** A form draws them with `<CustomFieldRows :fields="annexes.custom" />` and `<AttachmentRows>`. */
export function useAnnexes({ channel, furtherChannel, id }: AnnexOptions) {
  const custom = useCustomFields(channel, id, furtherChannel)
  const attachments = useAttachments()
  return {
    custom,
    attachments,
    checks: [custom.check, attachments.check],
    fields: () => ({ ...custom.fields(), ...attachments.fields() }),
    fill: (record: { attach_list?: readonly StoredAttachment[] }) => attachments.fill(record.attach_list),
    reset() {
      custom.reset()
      attachments.reset()
    },
  }
}

export type Annexes = ReturnType<typeof useAnnexes>
