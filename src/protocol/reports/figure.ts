/** An amount that a report shows as sent: unlike other money, it has separators when the book asks for them. */
export type Figure = string

export interface NamedAmount {
  name: string
  amount: Figure
}
