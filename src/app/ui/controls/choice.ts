export type ChoiceValue = string | number

export interface Choice<Value extends ChoiceValue = ChoiceValue> {
  label: string
  value: Value
}

/** Replies give a code as 1 or as "1"; both choose the same option. */
export function isChosen(choice: Choice, value: ChoiceValue | undefined): boolean {
  return String(choice.value) === String(value)
}
