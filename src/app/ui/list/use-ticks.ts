/** Ticks on a list's rows, with select-all. A row that leaves the list loses its tick. */
import { computed, proxyRefs, shallowReactive } from 'vue'

export function useTicks<Row>(rows: () => readonly Row[], keyOf: (row: Row) => string | number) {
  const keys = shallowReactive(new Set<string | number>())
  const has = (row: Row) => keys.has(keyOf(row))
  const ticked = computed(() => rows().filter(has))
  const all = computed(() => rows().length > 0 && ticked.value.length === rows().length)

  return proxyRefs({
    ticked,
    all,
    has,
    clear: () => keys.clear(),
    toggle(row: Row) {
      if (!keys.delete(keyOf(row))) keys.add(keyOf(row))
    },
    toggleAll() {
      if (all.value) keys.clear()
      else for (const row of rows()) keys.add(keyOf(row))
    },
  })
}

export type Ticks<Row> = ReturnType<typeof useTicks<Row>>
