/** The two ends of a span of dates or amounts. An open end is empty text. */
export interface Range {
  start: string
  end: string
}

export const NO_RANGE: Range = { start: '', end: '' }
