/** What app and server both know of a book's master data. */

/** A record as a form or a filter holds it. */
export interface Named {
  id: number
  name: string
}

/** Smaller numbers come first; this is the place of a record saved without one. */
export const DEFAULT_SORT = 99
/** The greatest that can be given; the smallest is its negative. */
export const MAX_SORT = 1_000_000

export const BASE_CURRENCY = { id: 1, name: '人民币', shortName: 'CNY', symbol: '￥', exchangeRate: '1' } as const

/** The `status` of an account or a counterparty. A hidden one is left out of the pickers. */
export const VISIBILITY = { shown: 1, hidden: 2 } as const

/** The `op_type` of a change to an account's initial balance. */
export const INITIAL_BALANCE_CHANGE = { raise: 1, lower: 2 } as const

/** The `status` with which a list asks for shown and hidden records alike. */
export const ANY_STATUS = 99

export const PROJECT_STATUS = { inProgress: 1, finished: 2 } as const

/** Where a new project goes in the order. */
export const PROJECT_POSITION = { first: 1, last: 2, custom: 3 } as const

/** The two trees of two levels that bills are booked against. */
export const SUBJECT_KINDS = ['incometype', 'expendituretype'] as const
export type SubjectKind = (typeof SUBJECT_KINDS)[number]

export const FLAT_CATEGORY_KINDS = [
  'customertype',
  'customergroup',
  'shareholder',
  'channel_source',
  'assettype',
  'invoicetype',
] as const
export type FlatCategoryKind = (typeof FLAT_CATEGORY_KINDS)[number]

export const CATEGORY_KINDS = [...SUBJECT_KINDS, ...FLAT_CATEGORY_KINDS] as const
export type CategoryKind = (typeof CATEGORY_KINDS)[number]

/** The names of a batch add, typed one to a line or with commas between them. */
export function splitCategoryNames(text: string): string[] {
  return text
    .split(/[,\r\n]/)
    .map((name) => name.trim())
    .filter((name) => name !== '')
}

/** A record that a reply names by two fields, of which the id is 0 when there is none. */
export function named(id: number | null | undefined, name: string | undefined): Named | undefined {
  return id ? { id, name: name ?? '' } : undefined
}
