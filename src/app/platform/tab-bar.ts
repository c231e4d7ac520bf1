/** The tab bar makes way for a popup or a drawer on a tab page. */
import { ref } from 'vue'

const SLIDE_MS = 150

export const tabBarShown = ref(true)

/** Resolves when the bar has slid away. */
export function hideTabBar(): Promise<void> {
  tabBarShown.value = false
  return new Promise((resolve) => setTimeout(resolve, SLIDE_MS))
}

export function showTabBar(): void {
  tabBarShown.value = true
}
