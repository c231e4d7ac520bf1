/**
 * The phone's key-value store. Reads are reactive, so whatever shows a stored setting follows it. Where the browser
 * refuses to store (a full disk, a private window), values last until the app is closed.
 */
import { shallowReactive } from 'vue'

/** Each key's value. The module that owns a key adds it by declaration merging. */
export interface Stored {
  /** Refresh flags: 1 tells a page to reload when it is next shown. */
  [flag: `${'sync' | 'Sync' | 'refresh'}_${string}`]: 0 | 1
  /** The "大于0" switches of the lists. */
  [zeroSwitch: ZeroSwitchKey]: number
}

export type ZeroSwitchKey = `${string}${'Zero' | '_zero'}`
type StorageKey = keyof Stored
export type RefreshFlag = `${'sync' | 'Sync' | 'refresh'}_${string}`

function persist(write: () => void) {
  try {
    write()
  } catch (error) {
    console.warn('storage is not available', error)
  }
}

const texts = shallowReactive(new Map<string, string>())
persist(() => Object.entries<string>(localStorage).forEach(([key, text]) => texts.set(key, text)))

function get<Key extends StorageKey>(key: Key): Stored[Key] | undefined {
  const text = texts.get(key)
  try {
    return text === undefined ? undefined : JSON.parse(text)
  } catch {
    return undefined
  }
}

function set<Key extends StorageKey>(key: Key, value: Stored[Key]): void {
  const text = JSON.stringify(value)
  texts.set(key, text)
  persist(() => localStorage.setItem(key, text))
}

function remove(key: string): void {
  texts.delete(key)
  persist(() => localStorage.removeItem(key))
}

export const storage = {
  get,
  set,
  remove: (key: StorageKey) => remove(key),
  clear(keep: readonly string[]): void {
    for (const key of texts.keys()) if (!keep.includes(key)) remove(key)
  },
  /** Reads a hand-over record, which is meant for one reader. */
  take<Key extends StorageKey>(key: Key): Stored[Key] | undefined {
    const value = get(key)
    remove(key)
    return value
  },
}

export function isFlag<Name extends string>(name: Name): name is Name & RefreshFlag {
  return /^(sync|Sync|refresh)_/.test(name)
}

export function isRaised(flag: RefreshFlag): boolean {
  return Number(get(flag)) === 1
}

export function raiseFlags(...flags: RefreshFlag[]): void {
  for (const flag of flags) set(flag, 1)
}

/** Whether any of the flags was raised. All of them are lowered. */
export function takeFlags(...flags: RefreshFlag[]): boolean {
  const raised = flags.filter(isRaised)
  for (const flag of raised) set(flag, 0)
  return raised.length > 0
}
