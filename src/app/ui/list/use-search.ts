/** The search of a list: its drawer, whether a search is in force, and the summary line that says what it is. */
import { reactive, ref } from 'vue'
import { showToast } from '@/app/platform/feedback'
import { m_isEmptyValue } from '@/domain/values'
import { useHostedDrawer } from '../tabs/hosted-drawer'
import type { Filter } from './filter'

export interface SearchOptions {
  /** Whether "重置" only clears the drawer, also ends the search and reloads, or does that with the drawer left open. */
  reset?: 'clears' | 'ends' | 'restarts'
  /** Whether "搜索" with nothing filled in ends the search in force. */
  emptySearch?: 'ends' | 'keeps'
  /** The summary's filters, where they are not the drawer's in the drawer's order. */
  summaryOrder?: readonly (Filter | false | undefined)[]
  joiner?: string
  /** The list opens with what its filters already hold as the search in force. */
  startsInForce?: boolean
  /** What a tap on the summary line does. */
  summaryTap?: 'dialog' | 'drawer' | 'nothing'
}

export function useSearch(filters: readonly Filter[], reload: () => unknown, options: SearchOptions) {
  const {
    reset = 'clears',
    emptySearch = 'ends',
    summaryOrder = filters,
    joiner = ',',
    summaryTap = 'dialog',
  } = options
  const drawerOpen = ref(false)
  const inForce = ref(options.startsInForce ?? false)
  const summary = ref(inForce.value ? summarise() : '')
  useHostedDrawer(drawerOpen)

  function summarise() {
    const words = summaryOrder.flatMap((filter) => (filter ? filter.summary() : []))
    return words.filter((word) => !m_isEmptyValue(word)).join(joiner)
  }

  function clear() {
    for (const filter of filters) filter.clear()
  }

  function commit() {
    const problem = filters.map((filter) => filter.problem?.()).find(Boolean)
    if (problem) return showToast(problem)
    summary.value = summarise()
    const filled = filters.some((filter) => filter.summary().some((word) => !m_isEmptyValue(word)))
    inForce.value = filled || (emptySearch === 'keeps' && inForce.value)
    drawerOpen.value = false
    reload()
  }

  function restart() {
    clear()
    summary.value = ''
    inForce.value = false
    reload()
  }

  function end() {
    drawerOpen.value = false
    restart()
  }

  return reactive({
    drawerOpen,
    inForce,
    summary,
    summaryTap,
    rows: () => filters.map((filter) => filter.row()),
    fields: (): object[] => filters.filter((filter) => inForce.value || filter.always).map((filter) => filter.fields()),
    toggle: () => void (drawerOpen.value = !drawerOpen.value),
    commit,
    end,
    reset: { clears: clear, ends: end, restarts: restart }[reset],
  })
}

export type Search = ReturnType<typeof useSearch>
