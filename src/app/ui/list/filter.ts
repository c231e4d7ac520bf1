/**
 * A filter is one row of a list's search drawer. It holds what the user chose, and yields from that its row, its
 * request fields and its words in the summary line.
 */
import type { VNode } from 'vue'

export interface Filter<Fields extends object = object> {
  /** False while the row is hidden. */
  row(): VNode | false
  fields(): Fields
  summary(): (string | undefined)[]
  /** Its name in a labelled summary. */
  label?: string
  /** What stands there for each end of a range that was left open. */
  openEnds?: readonly [string, string]
  clear(): void
  /** Why the search cannot be made as it stands. */
  problem?(): string | undefined
  /** Sent with every load, and not only while a search is in force. */
  always?: boolean
}

/** A control of the bar above the rows. It acts at once: `changed` reloads the list. */
export interface Tool<Fields extends object = object> {
  /** False while the control is hidden. */
  view(changed: () => void): VNode | false
  fields(): Fields
}

/** A table of filters or tools may switch an entry off: `isSales && project()`. */
export type Entries<Entry> = readonly (Entry | false | undefined)[]

type FieldsOfEach<Entry> = Entry extends { fields(): infer Fields } ? (fields: Fields) => void : never

/** All the request fields that a table's entries can give. */
export type FieldsOf<Table extends Entries<unknown>> = [FieldsOfEach<Table[number]>] extends [(all: infer All) => void]
  ? Partial<All>
  : never

export function present<Entry>(entries: Entries<Entry> = []): Entry[] {
  return entries.filter((entry): entry is Entry => entry !== false && entry !== undefined)
}

/** One request field under a name that the caller chose; nothing when there is no value. */
export function fieldOf<Name extends string, Value>(name: Name, value: Value | undefined): Partial<Record<Name, Value>>
export function fieldOf(name: string, value: unknown) {
  return value === undefined ? {} : { [name]: value }
}

/** For a filter that a labelled summary calls by another name than the drawer does. */
export function labelledAs<Entry extends Filter>(label: string, filter: Entry): Entry {
  return { ...filter, label }
}

export function always<Entry extends Filter>(filter: Entry): Entry {
  return { ...filter, always: true }
}

/** For a list with several views, of which only some send the filter without a search in force. */
export function alwaysWhile<Entry extends Filter>(holds: () => boolean, filter: Entry): Entry {
  return {
    ...filter,
    get always() {
      return holds()
    },
  }
}

/** For a list with several views. In the others the filter keeps its value, but is neither shown nor sent. */
export function onlyWhile<Fields extends object>(
  holds: () => boolean,
  filter: Filter<Fields>,
): Filter<Partial<Fields>> {
  return {
    ...filter,
    row: () => holds() && filter.row(),
    fields: () => (holds() ? filter.fields() : {}),
    summary: () => (holds() ? filter.summary() : []),
  }
}

/** For a filter that the page fills by itself, as from a search box above the rows. */
export function outsideDrawer<Entry extends Filter>(filter: Entry): Entry {
  return { ...filter, row: () => false }
}
