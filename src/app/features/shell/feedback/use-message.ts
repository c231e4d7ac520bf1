import { ref } from 'vue'
import { useAttachments } from '@/app/ui/attachments/use-attachments'
import type { Operation } from '@/app/ui/operation/use-operation'

export const TOASTS = { check: 'toast', refusal: 'toast', success: 'toast' } satisfies Operation['show']

/** What the user writes to the support staff: a text and its screenshots. */
export function useMessage(textMissing: string) {
  const text = ref('')
  const attachments = useAttachments()
  const checks: Operation['checks'] = [[() => text.value === '', textMissing], attachments.check]
  return {
    text,
    attachments,
    /** Spread into the operation that sends it. A missing text is a toast, and an unfinished upload a tip. */
    sending: {
      checks,
      show: {
        ...TOASTS,
        get check() {
          return text.value === '' ? 'toast' : 'tip'
        },
      } as const,
    },
    album: () => ({ album_filepath: attachments.fields().attach_filepath }),
    reset() {
      text.value = ''
      attachments.reset()
    },
  }
}
