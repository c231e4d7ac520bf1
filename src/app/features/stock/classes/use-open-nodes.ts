import { reactive } from 'vue'
import type { ClassNode } from '@/domain/class-tree'

/** Which branches of a tree are open; any number can be. */
export function useOpenNodes(startsOpen = false) {
  const toggled = reactive(new Set<number>())
  return {
    isOpen: ({ category_id }: ClassNode) => toggled.has(category_id) !== startsOpen,
    toggle: ({ category_id }: ClassNode) => toggled.delete(category_id) || toggled.add(category_id),
    reset: () => toggled.clear(),
  }
}
