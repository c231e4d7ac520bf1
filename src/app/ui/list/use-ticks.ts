/** Ticks on a list's rows, with select-all. A row that leaves the list loses its tick. */
import { computed, proxyRefs, shallowReactive, watch } from 'vue'

type Key = string | number

export function useTicks<Row>(
  rows: () => readonly Row[],
  keyOf: (row: Row) => Key,
  { canTick = () => true }: { canTick?: (row: Row) => boolean } = {},
) {
  const keys = shallowReactive(new Set<Key>())
  const tickable = computed(
    () =>
      new Map(
        rows()
          .filter(canTick)
          .map((row) => [keyOf(row), row]),
      ),
  )
  const has = (row: Row) => keys.has(keyOf(row)) && canTick(row)
  const ticked = computed(() => rows().filter(has))
  const all = computed(() => ticked.value.length > 0 && rows().filter(canTick).every(has))
  watch(tickable, (listed) => keys.forEach((key) => listed.has(key) || keys.delete(key)))

  return proxyRefs({
    /** In the list's order. */
    ticked,
    /** In the order in which they were ticked; after select-all that is the list's. */
    inTickOrder: computed(() => [...keys].flatMap((key) => tickable.value.get(key) ?? [])),
    all,
    has,
    canTick,
    clear: () => keys.clear(),
    toggle(row: Row) {
      if (!keys.delete(keyOf(row)) && canTick(row)) keys.add(keyOf(row))
    },
    toggleAll() {
      const next = all.value ? [] : tickable.value.keys()
      keys.clear()
      for (const key of next) keys.add(key)
    },
  })
}

export type Ticks<Row> = ReturnType<typeof useTicks<Row>>
