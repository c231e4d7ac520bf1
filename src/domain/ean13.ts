/** The code of most goods. Its last digit follows from the twelve before it. */
export function ean13Of(twelve: string): string {
  const sum = [...twelve].reduce((total, digit, place) => total + Number(digit) * (place % 2 === 0 ? 1 : 3), 0)
  return `${twelve}${(10 - (sum % 10)) % 10}`
}

export const isEan13 = (code: string) => /^\d{13}$/.test(code) && ean13Of(code.slice(0, -1)) === code
