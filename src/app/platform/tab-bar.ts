/** The tab bar makes way for a popup or a drawer. Each tab has its own, so no other tab is left without one. */
import { usePage } from './page'
import { pause } from './pause'

const SLIDE_MS = 150

export function useTabBar() {
  const { showsTabBar } = usePage()
  return {
    /** Resolves when the bar has slid away. */
    hideTabBar(): Promise<void> {
      showsTabBar.value = false
      return pause(SLIDE_MS)
    },
    showTabBar(): void {
      showsTabBar.value = true
    },
  }
}
