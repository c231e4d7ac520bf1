import type { Tone } from '@/app/platform/tone'

/** A cell of the action grid. */
export interface GridAction {
  name: string
  icon: string
  tone?: Tone
  /** Said in place of running the action; the grid stays open. */
  denied?: string | false
  run: () => unknown
}

/** A line of the bubble menu. */
export interface MenuAction {
  name: string
  run: () => unknown
}
