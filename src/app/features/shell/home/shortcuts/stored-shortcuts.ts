/** Between the menu's entries and the list that the back end keeps for a user. */
import { DEFAULT_SHORTCUTS, menuItems, type MenuItem } from '@/app/core/menu'
import type { Shortcut } from '@/protocol/shell/home'

declare module '@/app/platform/storage' {
  interface Stored {
    /** The editor's list, handed to the choice page. */
    HOME_FUNCTION_EDIT_LIST: Shortcut[]
  }
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    homeFunctionSelect: { answer: { return_type: 'home_function'; selected_list: Shortcut[] } }
  }
}

export function entriesOf(stored: readonly Shortcut[]): MenuItem[] {
  return menuItems([...new Set(stored.map((shortcut) => shortcut.module_id))])
}

/** A user who has saved none has the default ones. */
export function shortcutsOf(stored: readonly Shortcut[] | undefined): readonly MenuItem[] {
  return stored?.length ? entriesOf(stored) : DEFAULT_SHORTCUTS
}

export function toStored(entries: readonly MenuItem[]): Shortcut[] {
  return entries.map(({ key, name }) => ({ module_id: key, module_name: name }))
}
