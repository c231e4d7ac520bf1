import { computed } from 'vue'

function parseList<Entry>(text: string): Entry[] {
  try {
    const list = JSON.parse(text)
    return Array.isArray(list) ? list : []
  } catch (error) {
    console.warn('A stored list is not JSON:', error)
    return []
  }
}

/** A setting that is kept as JSON text, seen as its list. Text that holds no list stays until the list is changed. */
export function storedList<Entry, Key extends string>(values: Record<Key, string>, key: Key) {
  return computed({
    get: () => parseList<Entry>(values[key]),
    set: (list: Entry[]) => (values[key] = JSON.stringify(list)),
  })
}
