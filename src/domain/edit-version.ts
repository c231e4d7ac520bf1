/** What a record tells when it is loaded for editing. The form sends it back with its save, beside its own fields. */
export interface EditVersion {
  edit_version: string
}

/** A reply may hold several records, each with its own version. They go back together, joined by this. */
export const VERSION_SEPARATOR = ','

/** Between the idempotency key of a save that got no reply and what the form's next save adds to it. */
export const TRY_SEPARATOR = '.'
