/** A bar above the rows that shows and changes the same order as the drawer's sort section. */
import { h } from 'vue'
import type { Tool } from '@/app/ui/list/filter'
import ToolChip from '@/app/ui/list/tools/ToolChip.vue'
import ToolTabs from '@/app/ui/list/tools/ToolTabs.vue'
import type { billSort } from './filters'

const BY_DATE = 1
const DIRECTION = { Default: 0, Down: 1, Up: 2 }
const ARROWS = ['none', 'down', 'up'] as const

/** The list opens with the latest bill date first; a reset keeps that key, in its default direction. */
export function withSortBar(sort: ReturnType<typeof billSort>) {
  const { field, direction } = sort
  function order(key: number, towards: number) {
    field.value = key
    direction.value = towards
  }
  order(BY_DATE, DIRECTION.Down)

  const tabs = (changed: () => void) =>
    h(ToolTabs, {
      labels: ['账单时间', '录入时间'],
      current: field.value - BY_DATE,
      onChoose(index: number) {
        field.value = BY_DATE + index
        changed()
      },
    })
  const chip = (changed: () => void) =>
    h(ToolChip, {
      label: '排序',
      active: direction.value !== DIRECTION.Default,
      arrow: ARROWS[direction.value],
      onToggle() {
        order(field.value || BY_DATE, direction.value === DIRECTION.Down ? DIRECTION.Up : DIRECTION.Down)
        changed()
      },
    })
  return {
    filter: { ...sort, clear: () => order(BY_DATE, DIRECTION.Default) },
    tabs: { view: tabs, fields: sort.fields } satisfies Tool,
    chip: { view: chip, fields: sort.fields } satisfies Tool,
  }
}
