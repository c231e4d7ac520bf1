/**
 * A list keeps its own search drawer, yet the search icon is in the bar of the page around it. The list hands its
 * drawer up with its `drawer` event, which passes through any component whose root it is.
 */
import { shallowRef } from 'vue'

export interface Drawer {
  drawerOpen: boolean
  toggle(): void
}

/** Undefined takes the drawer back, when its list goes. */
export type TakeDrawer = (drawer: Drawer | undefined) => void

/** For a page that shows one list at a time: `<FlowList @drawer="drawer.take" />`. `TabHost` has its own. */
export function useDrawerHandle() {
  const held = shallowRef<Drawer>()
  const take: TakeDrawer = (drawer) => (held.value = drawer)
  return { take, exists: () => held.value !== undefined, toggle: () => held.value?.toggle() }
}
