/**
 * What is ticked in a picker of many. It is kept apart from the rows, so it survives a search, a refresh and paging,
 * and it holds the caller's earlier choice even while those rows have not been loaded.
 */
import { shallowReactive } from 'vue'

export interface SelectionOptions<Row> {
  idOf(row: Row): number
  /** The caller's earlier choice: comma-joined keys, which need not be the rows' ids. */
  preselected?: { keys: string | undefined; keyOf(row: Row): number }
}

export function createSelection<Row>({ idOf, preselected }: SelectionOptions<Row>) {
  const keys = (preselected?.keys ?? '')
    .split(',')
    .map(Number)
    .filter((key) => key > 0)
  /** The rows that the user has changed from how they started. */
  const flipped = shallowReactive(new Set<number>())
  const startedTicked = (row: Row) => preselected !== undefined && keys.includes(preselected.keyOf(row))

  return {
    has: (row: Row) => startedTicked(row) !== flipped.has(idOf(row)),
    toggle(row: Row) {
      if (!flipped.delete(idOf(row))) flipped.add(idOf(row))
    },
    /** Whether these rows are enough to give the whole answer. */
    isWithin(rows: readonly Row[]) {
      const hasId = (id: number) => rows.some((row) => idOf(row) === id)
      const hasKey = (key: number) => rows.some((row) => preselected?.keyOf(row) === key)
      return [...flipped].every(hasId) && keys.every(hasKey)
    },
  }
}
