/** Icon drawings, as SVG path data, by name. The build registers each icon from the modules that name it. */
export type IconName = `ri-${string}`

const drawings: Record<string, string> = {}

export function registerIcons(more: Record<string, string>): void {
  Object.assign(drawings, more)
}

export function drawingOf(name: string): string | undefined {
  return drawings[name]
}
