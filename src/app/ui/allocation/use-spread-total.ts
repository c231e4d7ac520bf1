/** The field in which one total is typed, to be spread over every list once the typing pauses. */
import { onScopeDispose, ref } from 'vue'
import { limitEntry } from '@/domain/allocation'
import { m_formatDecimal } from '@/domain/money'
import type { AllocationView } from './use-allocation'

const PAUSE_MS = 300

export function useSpreadTotal(lists: readonly [AllocationView, ...AllocationView[]]) {
  const [{ limit, currency }] = lists
  const text = ref('')
  let pending: ReturnType<typeof setTimeout> | undefined

  function cancel() {
    clearTimeout(pending)
    pending = undefined
  }
  onScopeDispose(cancel)

  function spread() {
    cancel()
    if (text.value === '') return
    text.value = limitEntry(text.value, limit.value)
    for (const list of lists) list.spread(text.value, currency.value)
  }

  return {
    text,
    type(typed: string) {
      cancel()
      text.value = typed
      pending = setTimeout(spread, PAUSE_MS)
    },
    spreadAll() {
      text.value = m_formatDecimal(limit.value)
      spread()
    },
    /** Ends the typing. A total that is still waiting is spread, so that no save takes the allocation before it. */
    tidy() {
      if (pending !== undefined) spread()
      text.value = m_formatDecimal(text.value)
    },
  }
}
