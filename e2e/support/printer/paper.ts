/** Reads a printer's bytes as the printer would. It shares nothing with the app, and fails on what it does not know. */
import iconv from 'iconv-lite'

interface ReceiptLine {
  text: string
  bold: boolean
  centred: boolean
  large: boolean
  /** Bars in place of text. */
  barcode?: string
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

  function next(): number {
    const byte = rest.shift()
    if (byte === undefined) throw new Error('the bytes end within a command')
    return byte
  }

  function barcode() {
    const symbology = next()
    const data = decode(Array.from({ length: next() }, next))
    if (symbology !== 73 || !/^\{B([ -z|}~]|\{\{)+$/.test(data)) throw new Error(`bad bar code ${data}`)
    lines.push({ ...style, text: '', barcode: data.slice(2).replaceAll('{{', '{') })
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
    ...Object.fromEntries(['ESC 3', 'ESC J', 'ESC d', 'GS w', 'GS h', 'GS H'].map((spacing) => [spacing, next])),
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
