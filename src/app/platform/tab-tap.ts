/** A tap on an item of the tab bar shows its tab and tells it so, also when it was already shown. */
import { nextTick } from 'vue'
import { emit, useEvent } from './events'
import { switchTab } from './navigation'
import { usePage } from './page'
import type { TabName } from './routes'

declare module './events' {
  interface Events {
    tabTap: { tab: TabName }
  }
}

export async function tapTab(tab: TabName): Promise<void> {
  await switchTab(tab)
  // A tab that is visited for the first time has to start listening.
  await nextTick()
  emit('tabTap', { tab })
}

export function onTabItemTap(run: () => unknown): void {
  const { name } = usePage()
  useEvent('tabTap', ({ tab }) => tab === name && run())
}
