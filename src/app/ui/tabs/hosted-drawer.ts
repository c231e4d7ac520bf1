/**
 * A list inside a tab keeps its own search drawer, yet the host's search icon opens it, a change
 * of tab closes it, and the add button makes way for it. The list lends its switch to its pane.
 */
import { inject, onScopeDispose, provide, shallowRef, type InjectionKey, type Ref } from 'vue'

type DrawerSwitch = Ref<boolean>
type Lend = (open: DrawerSwitch | undefined) => void

const PANE: InjectionKey<Lend> = Symbol('tab pane')

export function acceptDrawer(lend: Lend) {
  provide(PANE, lend)
}

/** For a page that shows one list at a time, in a component of its own, and has the search icon in its bar. */
export function useLentDrawer() {
  const lent = shallowRef<{ open: DrawerSwitch }>()
  acceptDrawer((open) => (lent.value = open && { open }))
  return {
    exists: () => lent.value !== undefined,
    toggle() {
      if (lent.value) lent.value.open.value = !lent.value.open.value
    },
  }
}

/** Outside a tab this does nothing. */
export function useHostedDrawer(open: DrawerSwitch) {
  const lend = inject(PANE, undefined)
  lend?.(open)
  onScopeDispose(() => lend?.(undefined))
}
