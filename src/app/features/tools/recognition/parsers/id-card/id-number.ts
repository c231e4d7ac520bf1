/** The citizen identity number. Its 18-character form carries the birth date, the sex and a check character. */
import { captured } from '../text'

const FULL_LENGTH = 18
/** GB 11643-1999: the weighted sum of the first 17 digits, modulo 11, picks the last character. */
const WEIGHTS = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]
const CHECK_CHARACTERS = '10X98765432'

/** The texts are without whitespace. */
export function findIdNumber(texts: readonly string[]): string {
  const labelled = captured(texts.join(''), /号码[:：]?([\dX]{15,18})/i)
  return (labelled || (texts.find((text) => /^(?:\d{17}[\dX]|\d{15})$/i.test(text)) ?? '')).toUpperCase()
}

export function isValidIdNumber(id: string): boolean {
  const sum = WEIGHTS.reduce((total, weight, index) => total + weight * Number(id[index]), 0)
  return /^\d{17}[\dX]$/.test(id) && id[17] === CHECK_CHARACTERS[sum % 11]
}

export function factsOfIdNumber(id: string): { birth: string; sex: string } {
  if (id.length !== FULL_LENGTH) return { birth: '', sex: '' }
  return {
    birth: `${id.slice(6, 10)}-${id.slice(10, 12)}-${id.slice(12, 14)}`,
    sex: Number(id[16]) % 2 === 1 ? '男' : '女',
  }
}
