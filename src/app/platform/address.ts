/** A page's address is its route path and a query. Each value is encoded once and decoded once, whatever it holds. */
import { keysOf, presentFields } from '@/domain/records'
import { ROUTES, type PageName } from './routes'

type Value = string | number | null | undefined

/** As a page gets it. An address can be typed by hand, so any field may be missing. */
export type Query<Field extends PropertyKey = string> = Readonly<Partial<Record<Field, string>>>
/** As a caller gives it. A field without a value is left out. */
export type QueryInput = Readonly<Record<string, Value>>

/**
 * The query of each page that takes one, as `page: Takes<…>`. Its feature adds it in `routes.ts` by declaration
 * merging. A page that is not named here can be opened with any record, and can read none of it.
 */
export interface PageQueries {}

/** The fields that a caller must give, and those that it may. */
export type Takes<Needed extends string, Optional extends string = never> = Record<Needed, Value> & MayTake<Optional>
export type MayTake<Optional extends string> = Partial<Record<Optional, Value>>

export type DeclaredPage = keyof PageQueries & PageName
export type QueryTo<Name extends PageName> = Name extends DeclaredPage ? PageQueries[Name] : QueryInput
/** What a component that draws these pages can read. */
export type QueryOf<Name extends DeclaredPage> = Query<Name extends unknown ? keyof PageQueries[Name] : never>

/** The arguments after a page's name: its query can be left out only if no field of it is needed. */
export type QueryArgument<Name extends PageName> = Name extends unknown
  ? {} extends QueryTo<Name>
    ? [query?: QueryTo<Name>]
    : [query: QueryTo<Name>]
  : never

type LinkTo<Name extends DeclaredPage> = Name extends unknown
  ? {} extends PageQueries[Name]
    ? { page: Name; query?: PageQueries[Name] }
    : { page: Name; query: PageQueries[Name] }
  : never

/** A page with its query, as a row of a table holds them. */
export type PageLink = LinkTo<DeclaredPage> | { page: Exclude<PageName, DeclaredPage>; query?: QueryInput }

/** The id that a field of a query holds; 0 for none, and for whatever else was typed. */
export const idIn = (text: string | undefined) => Math.max(Number(text) || 0, 0)

export interface Address {
  name: PageName
  query: Query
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
