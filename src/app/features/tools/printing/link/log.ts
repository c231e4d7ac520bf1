export function log(text: string, onLog?: (line: string) => void): void {
  const line = `[Printer] ${text}`
  console.info(line)
  onLog?.(line)
}
