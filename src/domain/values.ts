/** Tests and joins for loose values, which arrive from replies, routes and inputs as text, numbers or nothing. */

/** Missing or blank. Zero is a value. */
export function m_isEmptyValue(value: unknown): boolean {
  return value === null || value === undefined || String(value).trim() === ''
}

/**
 * Missing, blank or zero ("0" and "0.00" too): the back end sends 0 for an id that names nothing.
 * Formerly `m_isEmptyStr` and `m_isZeroStr`.
 */
export function isBlankOrZero(value: unknown): boolean {
  return m_isEmptyValue(value) || Number(value) === 0
}

/** Whether the value is a number above 0. Formerly `m_isBigZero`. */
export function isPositive(value: unknown): boolean {
  return (typeof value === 'number' || typeof value === 'string') && Number(value) > 0
}

/** A subject with its second level: "办公费/耗材". */
export function m_getCategory(first?: string | null, second?: string | null): string {
  if (isBlankOrZero(first)) return ''
  return isBlankOrZero(second) ? String(first) : `${first}/${second}`
}

export function joinNonEmpty(...values: unknown[]): string {
  return values.filter((value) => !m_isEmptyValue(value) && !Number.isNaN(value)).join(',')
}

/** An account's name without its currency suffix: "现金(人民币)" becomes "现金". */
export function m_formatPayTypeName(name: string, currencyName?: string | null): string {
  return m_isEmptyValue(currencyName) ? name : name.replace(`(${currencyName})`, '').trim()
}
