/** The serial numbers that are ticked, in the order of ticking. As texts, they outlive a search or a reload. */
import { computed, proxyRefs, shallowRef } from 'vue'

/** A `cap` of 0 is none, and one of 1 makes it a single choice. */
export function serialTicks(cap: number, tell: (message: string) => void, initial: string[] = []) {
  const codes = shallowRef(initial)
  const ticked = computed(() => new Set(codes.value))
  const has = (code: string) => ticked.value.has(code)

  /** As many as there is room for. */
  function add(wanted: readonly string[]) {
    const fresh = wanted.filter((code) => !has(code))
    const room = cap > 0 ? Math.max(cap - codes.value.length, 0) : Infinity
    if (fresh.length > room) tell(`最多可以选择${cap}个序列号`)
    codes.value = [...codes.value, ...fresh.slice(0, room)]
  }

  function remove(unwanted: readonly string[]) {
    const gone = new Set(unwanted)
    codes.value = codes.value.filter((code) => !gone.has(code))
  }

  function toggle(code: string) {
    if (has(code)) remove([code])
    else if (cap === 1) codes.value = [code]
    else add([code])
  }

  return proxyRefs({ codes, has, add, remove, toggle })
}
