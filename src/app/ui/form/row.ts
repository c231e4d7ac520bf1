/** What every row of a form takes. */
export interface RowProps {
  label: string
  /** Only draws the star; the form's checks do the refusing. */
  required?: boolean
  /** Shown greyed, and cannot be changed. */
  locked?: boolean
  /** A line of small print under the row. */
  hint?: string
}
