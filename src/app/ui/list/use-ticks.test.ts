import { expect, test } from 'vitest'
import { ref } from 'vue'
import { useTicks } from './use-ticks'

test('ticks keep both orders, and pass over rows that cannot be ticked or have left', () => {
  const rows = ref([1, 2, 3, 4])
  const ticks = useTicks(() => rows.value, String, { canTick: (row) => row !== 2 })
  for (const row of [4, 2, 1]) ticks.toggle(row)
  expect([ticks.ticked, ticks.inTickOrder, ticks.all]).toEqual([[1, 4], [4, 1], false])
  ticks.toggleAll()
  expect([ticks.inTickOrder, ticks.all]).toEqual([[1, 3, 4], true])
  rows.value = [2]
  ticks.toggleAll()
  expect([ticks.inTickOrder, ticks.all]).toEqual([[], false])
})
