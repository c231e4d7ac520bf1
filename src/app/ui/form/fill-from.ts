/** Copies into a form's values those fields of a record that the form has, and no others. */
export function fillFrom<Values extends object>(values: Values, record: NoInfer<Partial<Values>>): void {
  for (const key in values) values[key] = record[key] ?? values[key]
}
