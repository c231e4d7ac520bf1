import { isValidBillDate } from './dates'

/** What a person should check in a record read from a receipt or a payment screen. */
export interface Review {
  needs_review: boolean
  low_confidence: string[]
  missing_fields: string[]
  date_valid: boolean
  /** The record was read from bare text, without usable lines. */
  from_fallback?: true
  /** A supposed payment screen was read as a till receipt; `hint` says so in words. */
  not_bill_format?: true
  hint?: string
}

export function review<Field extends string>(
  record: Record<NoInfer<Field> | 'date', string>,
  required: readonly Field[],
  lowConfidence: string[] = [],
): Review {
  const missing = required.filter((field) => !record[field])
  const dateValid = isValidBillDate(record.date)
  return {
    needs_review: lowConfidence.length > 0 || missing.length > 0 || !dateValid,
    low_confidence: lowConfidence,
    missing_fields: missing,
    date_valid: dateValid,
  }
}
