/**
 * CODE128 takes a symbol for each character, or, in its set C, for two digits. The digits at the end of a code are worth
 * the symbol that the change of sets costs.
 */
export function code128Parts(code: string): { singles: string; pairs: number[] } {
  const end = code.search(/(\d\d)*$/)
  return { singles: code.slice(0, end), pairs: Array.from(code.slice(end).matchAll(/\d\d/g), Number) }
}
