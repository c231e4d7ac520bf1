/** A label of 12 digits (UPC-A) is also one of 13 that begins with 0: some scanners give it one way, some the other. */
import type { SQLWrapper } from 'drizzle-orm'
import type { Condition } from '@/server/db/book'
import { containing } from '@/server/db/search'

const shortForm = (barcode: string) => barcode.replace(/^0(?=\d{12}$)/, '')

/** The same label as other scanners give it. */
export function otherReading(barcode: string): string | undefined {
  if (/^\d{12}$/.test(barcode)) return `0${barcode}`
  return shortForm(barcode) === barcode ? undefined : shortForm(barcode)
}

/** For a keyword, which may be a part of the barcode or the whole of it, either way. */
export function barcodeContaining(keyword: string | null, barcode: SQLWrapper): Condition {
  return containing(keyword && shortForm(keyword), barcode)
}
