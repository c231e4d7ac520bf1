/** The drawer's filter by groups and their categories. What the page shows follows it at once, without a query. */
import { h, shallowRef } from 'vue'
import type { Filter } from '@/app/ui/list/filter'
import { getCategoryKey, type ProfitGroup } from '@/domain/profit'
import type { CategoryGroup } from '@/protocol/reports/profit'
import CategoryRows from './CategoryRows.vue'

/** A group without categories is its own only choice. */
function choicesOf({ type, name, child }: CategoryGroup) {
  const categories = child.length > 0 ? child : [{ id: undefined, name }]
  return categories.map((category) => ({ key: getCategoryKey(type, category.id), name: category.name }))
}

export function categoryFilter(untickedAtFirst: readonly ProfitGroup[]) {
  const groups = shallowRef<CategoryGroup[]>([])
  const selected = shallowRef<ReadonlySet<string>>(new Set())
  const ticked = (group: CategoryGroup) => choicesOf(group).filter(({ key }) => selected.value.has(key))

  function clear() {
    const usual = groups.value.filter(({ type }) => !untickedAtFirst.includes(type))
    selected.value = new Set(usual.flatMap(choicesOf).map(({ key }) => key))
  }

  /** Ticks them all, unless all are ticked already. */
  function toggle(keys: string[]) {
    const others = [...selected.value].filter((key) => !keys.includes(key))
    selected.value = new Set(keys.every((key) => selected.value.has(key)) ? others : [...others, ...keys])
  }

  function rowOf(group: CategoryGroup) {
    const choices = choicesOf(group).map((choice) => ({ ...choice, ticked: selected.value.has(choice.key) }))
    return { name: group.name, choices, opens: group.child.length > 0 }
  }

  const selection = () => groups.value.flatMap(ticked)
  return {
    row: () => h(CategoryRows, { groups: groups.value.map(rowOf), onToggle: toggle }),
    fields: () => ({
      category_ids:
        selection()
          .map(({ key }) => key)
          .join() || undefined,
    }),
    summary: () => selection().map(({ name }) => name),
    clear,
    offer(offered: CategoryGroup[]) {
      groups.value = offered
      clear()
    },
    /** A group that the filter does not offer cannot be hidden by it. */
    isShown: (type: ProfitGroup) => groups.value.every((group) => group.type !== type || ticked(group).length > 0),
  } satisfies Filter & { offer: unknown; isShown: unknown }
}
