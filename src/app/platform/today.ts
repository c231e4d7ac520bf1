import dayjs from 'dayjs'
import { onScopeDispose, readonly, ref } from 'vue'
import { today } from '@/domain/dates'

/** Today's date, also on a page that is left open overnight. */
export function useToday() {
  const date = ref(today())
  let midnight: ReturnType<typeof setTimeout> | undefined

  /** A phone that sleeps may stop the timer, so it is asked again when the app is back in sight. */
  function follow() {
    clearTimeout(midnight)
    date.value = today()
    if (!document.hidden) midnight = setTimeout(follow, dayjs().endOf('day').diff(dayjs()) + 1)
  }
  follow()
  document.addEventListener('visibilitychange', follow)
  onScopeDispose(() => {
    clearTimeout(midnight)
    document.removeEventListener('visibilitychange', follow)
  })
  return readonly(date)
}
