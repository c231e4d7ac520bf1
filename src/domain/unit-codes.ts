/** The codes that tell like units apart, be they asset numbers or serial numbers, as lists of them are entered. */
import { m_isEmptyStr } from './values'

/** A pasted or scanned text falls apart at everything but ASCII letters, digits and Chinese characters. */
export function splitCodes(text: string): string[] {
  return text.match(/[a-zA-Z\d\u4e00-\u9fa5]+/g) ?? []
}

/** The first code that has come before, blanks around it aside. */
export function firstRepeat(codes: readonly string[]): string | undefined {
  const seen = new Set<string>()
  return codes.map((code) => code.trim()).find((code) => seen.size === seen.add(code).size)
}

/** The codes of a scanned text that are new, and how many of its codes are not. */
export function newCodes(text: string, present: readonly string[]): { added: string[]; skipped: number } {
  const known = new Set(present.map((code) => code.trim()))
  const scanned = m_isEmptyStr(text) ? [] : splitCodes(text)
  const added = [...new Set(scanned)].filter((code) => !known.has(code))
  return { added, skipped: scanned.length - added.length }
}

/** A list that one page hands to another as JSON text. What cannot be read is no list. */
export function parseCodes(json = '[]'): string[] {
  try {
    const codes: unknown = JSON.parse(json)
    return Array.isArray(codes) ? codes.map(String) : []
  } catch {
    return []
  }
}
