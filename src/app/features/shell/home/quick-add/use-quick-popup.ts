import { computed, ref } from 'vue'
import { usePage } from '@/app/platform/page'
import { useTabBar } from '@/app/platform/tab-bar'

const OPEN_DELAY_MS = 50
const SLIDE_AWAY_MS = 300

/** A bottom popup that takes the tab bar's place, in step with it. */
export function useQuickPopup() {
  const page = usePage()
  const { hideTabBar, showTabBar } = useTabBar()
  const phase = ref<'closed' | 'opening' | 'open'>('closed')

  async function open() {
    if (phase.value !== 'closed') return
    phase.value = 'opening'
    await hideTabBar()
    page.after(OPEN_DELAY_MS, () => (page.isTop.value ? (phase.value = 'open') : closeForChoice()))
  }

  /** Something was chosen: the bar returns at once, while its page opens. */
  function closeForChoice() {
    phase.value = 'closed'
    showTabBar()
  }

  /** Nothing was chosen: the bar returns when the popup has slid away. */
  function dismiss() {
    phase.value = 'closed'
    setTimeout(() => phase.value === 'closed' && showTabBar(), SLIDE_AWAY_MS)
  }

  const shown = computed({ get: () => phase.value === 'open', set: (stays) => stays || dismiss() })
  return { shown, open, closeForChoice }
}
