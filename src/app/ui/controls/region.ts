/** Province, city and district. */
export interface Region {
  names: string[]
  codes: string[]
  /** The names joined without a separator. */
  text: string
}
