/** Reads a printer's bytes as the printer would. It shares nothing with the app, and fails on what it does not know. */
import iconv from 'iconv-lite'

interface ReceiptLine {
  text: string
  bold: boolean
  centred: boolean
  large: boolean
  /** Bars in place of text. */
  barcode?: string
  barcodeDots?: number
}

const decode = (bytes: number[]) => iconv.decode(Uint8Array.from(bytes), 'gbk')
const PLAIN = { bold: false, centred: false, large: false }

/** ESC/POS: the lines of each receipt that was cut off. */
export function readReceipts(bytes: readonly number[]): ReceiptLine[][] {
  const rest = [...bytes]
  const receipts: ReceiptLine[][] = []
  let lines: ReceiptLine[] = []
  let text: number[] = []
  let style = { ...PLAIN }
  let moduleDots = 0

  function next(): number {
    const byte = rest.shift()
    if (byte === undefined) throw new Error('the bytes end within a command')
    return byte
  }

  function barcode() {
    const symbology = next()
    const data = decode(Array.from({ length: next() }, next))
    // In code set B, then in C, where a byte is two digits. Start, check and stop take 35 modules.
    const [, inB = '', change = '', inC = ''] = /^(?:\{B((?:[ -z|}~]|\{\{)+))?(?:(\{C)([^d-~]+))?$/.exec(data) ?? []
    if (symbology !== 73 || !(inB || inC)) throw new Error(`bad bar code ${data}`)
    const characters = inB.replaceAll('{{', '{')
    const digits = Array.from(inC, (pair) => String(pair.charCodeAt(0)).padStart(2, '0'))
    const symbols = characters.length + (characters && change ? 1 : 0) + digits.length
    const barcodeDots = moduleDots * (35 + 11 * symbols)
    lines.push({ ...style, text: '', barcode: characters + digits.join(''), barcodeDots })
  }

  function cut() {
    next()
    receipts.push(lines)
    lines = []
  }

  const commands: Record<string, () => unknown> = {
    'ESC @': () => (style = { ...PLAIN }),
    'ESC a': () => (style.centred = next() === 1),
    'ESC E': () => (style.bold = next() === 1),
    'ESC 2': () => undefined,
    'GS !': () => (style.large = next() === 0x11),
    'GS k': barcode,
    'GS V': cut,
    'GS w': () => (moduleDots = next()),
    ...Object.fromEntries(['ESC 3', 'ESC J', 'ESC d', 'GS h', 'GS H'].map((spacing) => [spacing, next])),
  }

  while (rest.length > 0) {
    const byte = next()
    if (byte === 0x0a) {
      lines.push({ ...style, text: decode(text) })
      text = []
    } else if (byte >= 0x20) text.push(byte)
    else {
      const name = `${{ 0x1b: 'ESC', 0x1d: 'GS' }[byte] ?? byte} ${String.fromCharCode(next())}`
      if (!commands[name]) throw new Error(`unknown command ${name}`)
      commands[name]()
    }
  }
  if (lines.length + text.length > 0) throw new Error('the last receipt was not cut off')
  return receipts
}

const NUMBER = String.raw`-?\d+(\.\d+)?`
const QUOTED = String.raw`"(\\\["\]|[^"\p{Cc}])*"`
const LABEL_COMMANDS = [
  'SIZE # mm,# mm',
  'GAP # mm,# mm',
  'DIRECTION #',
  'REFERENCE #,#',
  'DENSITY #',
  'CLS',
  'BAR #,#,#,#',
  'TEXT #,#,@,#,#,#,@',
  'BARCODE #,#,@,#,#,#,#,#,@',
  'QRCODE #,#,[LMQH],#,A,#,@',
  'PRINT #,#',
]
const LABEL_COMMAND = new RegExp(`^(${LABEL_COMMANDS.join('|').replaceAll('#', NUMBER).replaceAll('@', QUOTED)})$`, 'u')

/** TSPL: the commands of each label, up to its PRINT. */
export function readLabels(bytes: readonly number[]): string[][] {
  const commands = decode([...bytes]).split('\r\n')
  const labels: string[][] = []
  let label: string[] = []
  if (commands.pop()) throw new Error('the last command has no line end')
  for (const command of commands) {
    if (!LABEL_COMMAND.test(command)) throw new Error(`unknown command ${command}`)
    label.push(command)
    if (!command.startsWith('PRINT')) continue
    labels.push(label)
    label = []
  }
  if (label.length > 0) throw new Error('the last label was not printed')
  return labels
}
