/** The figures as Markdown. */

export function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN
}

export function figure(value: number, limit = Infinity): string {
  const text = value.toFixed(value < 100 ? 1 : 0)
  return value <= limit ? text : `**${text} ✗**`
}

export function printTable(title: string, [name, ...figures]: string[], rows: string[][]): void {
  const lines = [[name, ...figures], ['---', ...figures.map(() => '--:')], ...rows]
  console.log(`\n### ${title}\n\n${lines.map((cells) => `| ${cells.join(' | ')} |`).join('\n')}`)
}
