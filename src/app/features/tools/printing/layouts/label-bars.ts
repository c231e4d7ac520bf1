/**
 * The bar code of a label: as wide as the label allows, with blank paper at both sides, without which scanners don't find
 * it. Widths are in modules; the narrowest bar is one.
 */
import { isEan13 } from '@/domain/ean13'
import { code128Parts } from '../commands/code128'
import { within } from './measures'

/** `frame` is the start, the check and the stop; `blank` counts both sides. */
const CODE128 = { symbol: 11, frame: 35, blank: 10 }
const EAN13 = { modules: 95, blank: 18 }
const NARROWEST_DOTS = 2
const WIDEST_DOTS = 5

interface Bars {
  type: string
  data: string
  modules: number
  blank: number
}

const moduleDots = ({ modules, blank }: Bars, labelDots: number) => Math.floor(labelDots / (modules + blank))

/**
 * Printers pack digits two to a symbol by themselves, but some do so only if the whole code is pairs of digits. Where the
 * label has no room for what those print, an EAN-13 goes out as such, and any other code is placed as most print it.
 */
function fittingBars(code: string, labelDots: number): Bars {
  const code128 = (symbols: number) => ({
    type: '128',
    data: code,
    modules: symbols * CODE128.symbol + CODE128.frame,
    blank: CODE128.blank,
  })
  const { singles, pairs } = code128Parts(code)
  const widest = code128(singles ? code.length : pairs.length)
  if (moduleDots(widest, labelDots) >= NARROWEST_DOTS) return widest
  // The printer works out the last digit.
  if (isEan13(code)) return { type: 'EAN13', data: code.slice(0, -1), ...EAN13 }
  const changeOfSets = singles && pairs.length > 0 ? 1 : 0
  return code128(singles.length + changeOfSets + pairs.length)
}

export function labelBars(code: string, labelDots: number) {
  const bars = fittingBars(code, labelDots)
  const narrow = within(moduleDots(bars, labelDots), NARROWEST_DOTS, WIDEST_DOTS)
  return { type: bars.type, data: bars.data, narrow, dots: bars.modules * narrow }
}
