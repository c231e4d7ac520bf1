import type { Line } from './line'

/** A test that a line may fail, with what is said of it after its number. `false` is skipped. */
export type LineCheck = readonly [failing: (line: Line) => boolean, message: string] | false

/** Goes line by line, and names the first fault as "第2笔…". */
export function firstLineProblem(lines: readonly Line[], checks: readonly LineCheck[]): string | undefined {
  for (const [index, line] of lines.entries()) {
    const failed = checks.find((check) => check && check[0](line))
    if (failed) return `第${index + 1}笔${failed[1]}`
  }
  return undefined
}

/** Only as far as the page can tell: the back end knows the currency of every account, and checks again. */
export function mixesCurrencies(lines: readonly Line[]): boolean {
  const known = lines.filter(({ account, currencyName }) => account && currencyName !== undefined)
  return new Set(known.map(({ currencyName }) => currencyName)).size > 1
}
