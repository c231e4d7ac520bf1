/** A menu of the drop-down bar above a list. Its entries may be a tree, of which any level can be chosen. */
import { computed, reactive, ref, toValue, type MaybeRefOrGetter } from 'vue'

export interface MenuEntry {
  label: string
  value: string
  children?: readonly MenuEntry[]
}

export function pathToEntry(entries: readonly MenuEntry[], value: string | undefined): MenuEntry[] {
  for (const entry of entries) {
    const below = pathToEntry(entry.children ?? [], value)
    if (entry.value === value || below.length > 0) return [entry, ...below]
  }
  return []
}

/** The first entry holds until another is chosen, and again when the chosen one is no longer offered. */
export function dropDownMenu(title: string, entries: MaybeRefOrGetter<readonly [MenuEntry, ...MenuEntry[]]>) {
  const chosen = ref<string>()
  const entry = computed(() => pathToEntry(toValue(entries), chosen.value).at(-1))
  const value = computed(() => (entry.value ?? toValue(entries)[0]).value)
  return reactive({
    entries: computed(() => toValue(entries)),
    title: computed(() => entry.value?.label ?? title),
    value,
    narrows: computed(() => value.value !== toValue(entries)[0].value),
    choose: (next: string) => void (chosen.value = next),
  })
}

export type DropDownMenu = ReturnType<typeof dropDownMenu>
