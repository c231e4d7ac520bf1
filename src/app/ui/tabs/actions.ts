import type { Tone } from '@/app/platform/tone'

/** A cell of the action grid. */
export interface GridAction {
  name: string
  icon: string
  tone?: Tone
  run: () => unknown
}

/** A line of the bubble menu. */
export interface MenuAction {
  name: string
  run: () => unknown
}
