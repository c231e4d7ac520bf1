import { TsplCommand } from '../commands/tspl'
import { DOTS_PER_MM, labelSize, type LabelJob } from './measures'

const FONT = 'TSS16.BF2'
/** The height of the font, and the width of a Chinese character in it. */
export const FONT_DOTS = 16
const GAP_MM = 2
const DENSITY = 8

/** One blank label in a label printer, measured in dots. */
export function labelSheet(job: LabelJob<unknown>) {
  const { width, height, barDots } = labelSize(job)
  const printer = new TsplCommand()
  printer.setSize(width, height)
  printer.setGap(GAP_MM)
  printer.addDirection(0, 0)
  printer.setReference(0, 0)
  printer.setDensity(DENSITY)
  printer.setCls()

  return {
    printer,
    width: width * DOTS_PER_MM,
    height: height * DOTS_PER_MM,
    barDots,
    /** The font has no bold face, so the text is written twice, a dot apart. */
    text(x: number, y: number, text: string) {
      for (const left of [x, x + 1]) printer.setText(left, y, FONT, 0, 1, 1, text)
    },
    print(): number[] {
      printer.addPrint(1, 1)
      return printer.getCommand()
    },
  }
}
