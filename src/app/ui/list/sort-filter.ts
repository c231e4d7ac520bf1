/** Sorting inside the drawer: a key and, once a key is chosen, a direction. 0 is the default order of both. */
import { h, ref } from 'vue'
import type { Choice } from '../controls/choice'
import type { Filter } from './filter'
import DrawerChipsRow from './rows/DrawerChipsRow.vue'

interface SortKey {
  label: string
  value: number
  /** What the summary line says before the direction. */
  summary: string
  /** The names of directions 1 and 2. */
  directions: readonly [string, string]
}

export const BY_TIME = ['从新到旧', '从旧到新'] as const
export const BY_SIZE = ['从大到小', '从小到大'] as const

const DEFAULT_ORDER = { label: '默认排序', value: 0 }

export function sortFilter(keys: readonly SortKey[]) {
  const field = ref(0)
  const direction = ref(0)
  const key = () => keys.find(({ value }) => value === field.value)
  const chips = (state: typeof field, options: readonly Choice[], label?: string) =>
    h(DrawerChipsRow, {
      label,
      options: [DEFAULT_ORDER, ...options],
      value: state.value,
      onChoose: ({ value }: Choice) => (state.value = Number(value)),
    })
  return {
    field,
    direction,
    row() {
      const directions = key()?.directions.map((label, index) => ({ label, value: index + 1 }))
      return h('div', [chips(field, keys, '排序'), directions && chips(direction, directions)])
    },
    fields: () => ({ sort_field: field.value, sort_type: direction.value }),
    summary() {
      const chosen = key()
      return [chosen && chosen.summary + (chosen.directions[direction.value - 1] ?? '')]
    },
    clear() {
      field.value = 0
      direction.value = 0
    },
  } satisfies Filter & { field: unknown; direction: unknown }
}
