import { computed, shallowReactive } from 'vue'
import { showToast } from '@/app/platform/feedback'

/** Whole products that are ticked, without quantities. The choice outlasts every reload, and runs by ascending id. */
export function useProductChoice<Row>(idOf: (row: Row) => number) {
  const selectedMap = shallowReactive(new Map<number, Row>())
  const rows = computed(() => [...selectedMap.values()].sort((a, b) => idOf(a) - idOf(b)))
  return {
    rows,
    has: (row: Row) => selectedMap.has(idOf(row)),
    toggle(row: Row) {
      if (!selectedMap.delete(idOf(row))) selectedMap.set(idOf(row), row)
    },
    clear: () => selectedMap.clear(),
    confirm(answer: (rows: Row[]) => void) {
      if (rows.value.length === 0) showToast('请先选择产品')
      else answer(rows.value)
    },
  }
}
