/**
 * The pages that are alive. Those under the top one stay mounted, with their state, scroll position and listeners;
 * so do the tabs that have been visited. The bottom of the stack is the sign-in page or the current tab.
 */
import { computed, shallowRef, type Component } from 'vue'
import type { Address } from './address'
import { isTab, type PageName } from './routes'

export interface PageView {
  component: Component
  props?: Record<string, unknown>
}

export interface PageEntry extends Address {
  id: number
  view: PageView
}

export const stack = shallowRef<readonly PageEntry[]>([])
export const visitedTabs = shallowRef<readonly PageEntry[]>([])

export const topPage = computed(() => stack.value.at(-1))
export const alivePages = computed(() => [...visitedTabs.value, ...stack.value.filter((page) => !isTab(page.name))])

let lastId = 0

export function createEntry(address: Address, view: PageView): PageEntry {
  return { ...address, id: ++lastId, view }
}

export function visitedTab(name: PageName): PageEntry | undefined {
  return visitedTabs.value.find((tab) => tab.name === name)
}
