import { appendText, EscPosCommand } from '../commands/esc-pos'

export const JUSTIFIED = { left: 0, centre: 1 }

/** Lines that the paper is fed, so that the last one has passed the cutter. */
const LINES_TO_CUTTER = 4

/** One piece off a receipt printer's roll, with `margin` before each of its lines. */
export function receiptRoll({ isWide, margin = '' }: { isWide: boolean; margin?: string }) {
  const printer = new EscPosCommand()
  printer.setInit()

  const line = (text: string) => appendText(printer, `${margin}${text.replaceAll('\n', `\n${margin}`)}\n`)

  return {
    printer,
    line,
    /** In double size where the paper has room for it. */
    heading(text: string) {
      if (isWide) printer.setCharcterSize(1, 1)
      line(text)
      if (isWide) printer.setCharcterSize(0, 0)
    },
    bold(text: string, print = line) {
      printer.setBoldMode(1)
      print(text)
      printer.setBoldMode(0)
    },
    cut(): number[] {
      printer.setPrintAndFeeds(LINES_TO_CUTTER)
      printer.setCutPaper()
      printer.setInit()
      return printer.getCommand()
    },
  }
}
