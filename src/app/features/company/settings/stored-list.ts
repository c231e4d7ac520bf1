import { computed } from 'vue'

function parseList<Entry>(key: string, text: string): Entry[] {
  try {
    const list = JSON.parse(text)
    return Array.isArray(list) ? list : []
  } catch (error) {
    console.error(`解析${key}失败:`, error)
    return []
  }
}

/** A setting that is kept as JSON text, seen as its list. Text that holds no list stays until the list is changed. */
export function storedList<Entry, Key extends string>(values: Record<Key, string>, key: Key) {
  return computed({
    get: () => parseList<Entry>(key, values[key]),
    set: (list: Entry[]) => (values[key] = JSON.stringify(list)),
  })
}
