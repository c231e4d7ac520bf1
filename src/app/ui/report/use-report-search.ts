/** The search of a report. It has no list of its own: whatever shows the figures follows `searchParams`. */
import { shallowRef, type ShallowRef } from 'vue'
import { present, type Entries, type FieldsOf, type Filter } from '../list/filter'
import { useSearch, type Search, type SearchOptions } from '../list/use-search'

export function useReportSearch<const Filters extends Entries<Filter>>(
  filters: Filters,
  options?: SearchOptions,
): {
  search: Search
  /** The request fields of the last search: a new record whenever the report is to be asked for again. */
  searchParams: Readonly<ShallowRef<FieldsOf<Filters>>>
  /** The fields as they stand, for a report that sends the drawer's values even without "搜索". */
  drawerFields(): FieldsOf<Filters>
}
export function useReportSearch(filters: Entries<Filter>, options: SearchOptions = {}) {
  const drawerFields = (): object => Object.assign({}, ...search.fields())
  const search: Search = useSearch(present(filters), () => (searchParams.value = drawerFields()), {
    joiner: '、',
    reset: 'ends',
    sendsUnconfirmed: true,
    ...options,
  })
  const searchParams = shallowRef(drawerFields())
  return { search, searchParams, drawerFields }
}
