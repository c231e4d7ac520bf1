/** Label previews are drawn in units of 1/750 of the screen's width. */
import { labelSize } from '../layouts/measures'
import type { Draft } from '../templates'

const SCREEN_UNITS = 750
const UNITS_PER_MM = 12
const WIDEST_UNITS = 540

export const units = (count: number) => `calc(min(100vw, var(--column-width)) * ${count / SCREEN_UNITS})`

export function scaledLabel(template: Draft) {
  const size = labelSize(template)
  const scale = Math.min(UNITS_PER_MM, WIDEST_UNITS / size.width)
  return { ...size, scale, lengthOf: (millimetres: number) => units(millimetres * scale) }
}
