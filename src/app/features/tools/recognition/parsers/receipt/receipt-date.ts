import { DAY, findDate, isBillYear, writeDate } from '../dates'
import { firstFound, withoutWhitespace } from '../text'

/** Whitespace may fall anywhere but inside the day, where it parts the date from the time after it. */
const YEAR_FIRST = new RegExp(`(?:\\d\\s*){4}[-/.年]\\s*(?:\\d\\s*){1,2}[-/.月]\\s*${DAY}`, 'g')

const yearFirst = (text: string) =>
  firstFound(text.match(YEAR_FIRST) ?? [], (date) => findDate(withoutWhitespace(date)))

function monthFirst(text: string) {
  const [, month = '', day = '', year = ''] = /(\d{1,2})[-/.](\d{1,2})[-/.](\d{4})/.exec(withoutWhitespace(text)) ?? []
  return isBillYear(Number(year)) ? writeDate(year, month, day) : ''
}

/** Order numbers often begin with the date. */
function eightDigits(text: string) {
  const digits = /\d{8}/.exec(withoutWhitespace(text))?.[0] ?? ''
  return findDate(digits, /^(\d{4})(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])$/)
}

export const findReceiptDate = (text: string) => yearFirst(text) || monthFirst(text) || eightDigits(text)
