/** A setting that takes one of a few fixed values. */
export interface Choice<Value extends number | string = number | string> {
  values: readonly Value[]
  initial: Value
}

export type Chosen<Table extends Record<string, Choice>> = { -readonly [Key in keyof Table]: Table[Key]['initial'] }

export const choice = <const Value extends number | string>(
  values: readonly Value[],
  initial: NoInfer<Value>,
): Choice<Value> => ({ values, initial })

export const ON = choice([1, 0], 1)
export const OFF = choice([1, 0], 0)
/** Where the two options are numbered 1 and 2; in a yes-or-no row, 2 means no. */
export const FIRST = choice([1, 2], 1)
export const SECOND = choice([1, 2], 2)

export function initialValues<Table extends Record<string, Choice>>(table: Table): Chosen<Table>
export function initialValues(table: Record<string, Choice>) {
  return Object.fromEntries(Object.entries(table).map(([key, { initial }]) => [key, initial]))
}
