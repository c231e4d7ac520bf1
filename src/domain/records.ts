/** Walking and trimming records without losing the type of their keys. */

export function keysOf<Table extends object>(table: Table): (keyof Table & string)[]
export function keysOf(table: object) {
  return Object.keys(table)
}

export function recordOf<Key extends string, Value>(
  keys: readonly Key[],
  valueOf: (key: Key) => Value,
): Record<Key, Value>
export function recordOf(keys: readonly string[], valueOf: (key: string) => unknown) {
  return Object.fromEntries(keys.map((key) => [key, valueOf(key)]))
}

export function pickKeys<Source extends object, Key extends keyof Source>(
  source: Source,
  keys: readonly Key[],
): Pick<Source, Key>
export function pickKeys(source: Record<string, unknown>, keys: readonly string[]) {
  return recordOf(keys, (key) => source[key])
}

/** For spreading changes over a record, where an undefined value would erase the old one. */
export function withoutUndefined<Changes extends object>(changes: Changes): Partial<Changes>
export function withoutUndefined(changes: object) {
  return Object.fromEntries(Object.entries(changes).filter(([, value]) => value !== undefined))
}

/** The fields that have a value, as texts for an address or a form. */
export function presentFields(fields: Readonly<Record<string, unknown>>): [name: string, value: string][] {
  return Object.entries(fields)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => [name, String(value)])
}

/** Whether a text from outside names one of the table's own entries. */
export function isKeyOf<Table extends object>(table: Table, text: string | undefined): text is keyof Table & string {
  return text !== undefined && Object.hasOwn(table, text)
}

export function keyIn<Table extends object>(table: Table, text: string | undefined) {
  return isKeyOf(table, text) ? text : undefined
}

/** One entry per key, at the place of the first with that key and with the values of all, the later ones winning. */
export function mergedBy<Entry extends object>(key: keyof Entry, entries: readonly Entry[]): Entry[] {
  const merged = new Map<unknown, Entry>()
  for (const entry of entries) merged.set(entry[key], { ...merged.get(entry[key]), ...entry })
  return [...merged.values()]
}
