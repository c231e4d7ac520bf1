import { onScopeDispose, ref, watch } from 'vue'

const TYPING_PAUSE_MS = 400

/** The text of a search box. A `live` one searches once the typing pauses; `search` does so at once. */
export function useTypedKeyword(run: () => unknown, { live = true } = {}) {
  const typed = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined

  function search() {
    clearTimeout(timer)
    run()
  }

  if (live) {
    watch(typed, (text) => {
      clearTimeout(timer)
      timer = setTimeout(run, text ? TYPING_PAUSE_MS : 0)
    })
  }
  onScopeDispose(() => clearTimeout(timer))
  return { typed, search }
}
