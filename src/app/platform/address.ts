/** A page's address is its route path and a query. Each value is encoded once and decoded once, whatever it holds. */
import { keysOf } from '@/domain/records'
import { ROUTES, type PageName } from './routes'

/** As a page gets it. */
export type Query = Readonly<Record<string, string | undefined>>
/** As a caller gives it. A field without a value is left out. */
export type QueryInput = Readonly<Record<string, string | number | null | undefined>>

export interface Address {
  name: PageName
  query: Query
}

function presentFields(query: QueryInput): [string, string][] {
  return Object.entries(query).flatMap(([key, value]) =>
    value === undefined || value === null ? [] : [[key, String(value)]],
  )
}

export function addressOf(name: PageName, query: QueryInput = {}): Address {
  return { name, query: Object.fromEntries(presentFields(query)) }
}

export function toHash({ name, query }: Address): string {
  const search = new URLSearchParams(presentFields(query)).toString()
  return `#${ROUTES[name].path}${search && `?${search}`}`
}

export function fromHash(hash: string): Address | undefined {
  const [, path, search] = /^#([^?]*)\??(.*)$/.exec(hash) ?? []
  const name = keysOf(ROUTES).find((page) => ROUTES[page].path === path)
  return name && { name, query: Object.fromEntries(new URLSearchParams(search)) }
}
