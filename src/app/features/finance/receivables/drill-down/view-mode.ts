import { h, ref } from 'vue'
import { storage } from '@/app/platform/storage'
import type { Tool } from '@/app/ui/list/filter'
import ToolChip from '@/app/ui/list/tools/ToolChip.vue'

const VIEW_MODE = { Bills: 1, Counterparties: 2 } as const

declare module '@/app/platform/storage' {
  interface Stored {
    receivablePayDetailViewMode: (typeof VIEW_MODE)[keyof typeof VIEW_MODE]
  }
}

const CHIPS = {
  bills: { label: '账单', icon: 'ri-list-unordered' },
  counterparties: { label: '单位', icon: 'ri-group-line' },
}

/** The chip that changes between a project's bills and its counterparties. The choice is kept for next time. */
export function viewModeSwitch() {
  const showsBills = ref(storage.get('receivablePayDetailViewMode') !== VIEW_MODE.Counterparties)
  return {
    showsBills,
    view: (changed: () => void) =>
      h(ToolChip, {
        ...(showsBills.value ? CHIPS.bills : CHIPS.counterparties),
        onToggle() {
          showsBills.value = !showsBills.value
          storage.set('receivablePayDetailViewMode', showsBills.value ? VIEW_MODE.Bills : VIEW_MODE.Counterparties)
          changed()
        },
      }),
    fields: () => ({}),
  } satisfies Tool & { showsBills: unknown }
}
