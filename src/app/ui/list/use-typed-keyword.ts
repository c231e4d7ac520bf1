import { onScopeDispose, ref, watch } from 'vue'

const TYPING_PAUSE_MS = 400

/** The text of a search box. A `live` one searches once the typing pauses; `search` does so at once. */
export function useTypedKeyword(run: (keyword: string) => unknown, { live = true, typed = ref('') } = {}) {
  let timer: ReturnType<typeof setTimeout> | undefined

  function search() {
    clearTimeout(timer)
    run(typed.value)
  }

  if (live) {
    watch(typed, (text) => {
      clearTimeout(timer)
      timer = setTimeout(search, text ? TYPING_PAUSE_MS : 0)
    })
  }
  onScopeDispose(() => clearTimeout(timer))
  return { typed, search }
}
