/** The engine cannot say how far it has read, so the bar advances by the clock and waits short of the end. */

export const TICK_MS = 30

/** Per cent added on each tick while the bar is below a mark. */
export type Pace = readonly { below: number; step: number }[]

export const EVEN_PACE: Pace = [{ below: 96, step: 1.2 }]
export const SLOWING_PACE: Pace = [
  { below: 60, step: 1.2 },
  { below: 90, step: 0.4 },
  { below: 98, step: 0.08 },
]

export function advance(progress: number, pace: Pace): number {
  const stretch = pace.find(({ below }) => progress < below)
  return stretch ? Math.min(progress + stretch.step, stretch.below) : progress
}
