/** TSPL, the language of label printers: a line of text for each command, with positions in dots. */
import { CommandBuilder } from './command-builder'
import { toGbk } from './gbk'

const LINE_END = '\r\n'

type Field = string | number
type Box = [x: number, y: number, width: number, height: number]

/** A bare quote or a line break would end the field, and the rest would run as commands. */
const quoted = (text: string) => `"${text.replace(/\p{Cc}/gu, ' ').replaceAll('"', '\\["]')}"`

/** Sizes may have decimals, and sums of those must not come out as 294.40000000000003. */
const written = (field: Field) => (typeof field === 'number' ? Number(field.toFixed(6)) : field)
const statement = (name: string, fields: Field[]) => `${name} ${fields.map(written).join(',')}`.trimEnd()
const toUtf8 = (text: string) => new TextEncoder().encode(text)

export class TsplCommand extends CommandBuilder {
  setSize = this.formed('SIZE', (width: number, height: number) => [`${width} mm`, `${height} mm`])
  setGap = this.formed('GAP', (gap: number) => [`${gap} mm`, '0 mm'])
  setBline = this.formed('BLINE', (height: number) => [`${height} mm`, '0 mm'])
  setOffset = this.formed('OFFSET', (offset: number) => [`${offset} mm`, 0])
  setSpeed = this.plain('SPEED')
  setDensity = this.plain('DENSITY')
  setDirection = this.plain('DIRECTION')
  addDirection = this.formed('DIRECTION', (direction: number, _mirrored: number) => [direction])
  setReference = this.plain<[x: number, y: number]>('REFERENCE')
  setShift = this.plain('SHIFT')
  setCountry = this.plain('COUNTRY')
  setCodepage = this.plain('CODEPAGE')
  setTear = this.plain('SET TEAR')
  setKey1 = this.plain('SET KEY1')
  setKey2 = this.plain('SET KEY2')
  setCutter = this.plain('SET CUTTER')
  setCounter = this.plain<[Field, Field, Field]>('COUNTER')

  setCls = this.plain<[]>('CLS')
  setFeed = this.plain('FEED')
  setBackFeed = this.plain('BACKFEED')
  setFormFeed = this.plain<[]>('FORMFEED')
  setHome = this.plain<[]>('HOME')
  addPrint = this.plain<[sets: number, copies: number]>('PRINT')

  setText = this.formed(
    'TEXT',
    (x: number, y: number, font: string, rotation: number, xScale: number, yScale: number, text: string) => [
      x,
      y,
      quoted(font),
      rotation,
      xScale,
      yScale,
      quoted(text),
    ],
  )
  /** The code holds the bytes as they come, and scanners expect UTF-8. */
  setQrcode = this.formed(
    'QRCODE',
    (x: number, y: number, level: string, cell: number, mode: string, rotation: number, data: string) => [
      x,
      y,
      level,
      cell,
      mode,
      rotation,
      quoted(data),
    ],
    toUtf8,
  )
  addQRCode = (x: number, y: number, level: string, cell: number, rotation: number, data: string) =>
    this.setQrcode(x, y, level, cell, 'A', rotation, data)
  setBarCode = this.formed(
    'BARCODE',
    (
      x: number,
      y: number,
      type: string,
      height: number,
      readable: number,
      rotation: number,
      narrow: number,
      wide: number,
      data: string,
    ) => [x, y, quoted(type), height, readable, rotation, narrow, wide, quoted(data)],
  )
  /** A level or upright rule. */
  line = this.formed('BAR', (x1: number, y1: number, x2: number, y2: number, thickness: number) => [
    Math.min(x1, x2),
    Math.min(y1, y2),
    Math.max(Math.abs(x2 - x1), thickness),
    Math.max(Math.abs(y2 - y1), thickness),
  ])
  setErase = this.plain<Box>('ERASE')
  setReverse = this.plain<Box>('REVERSE')
  setBitmapData = this.command(
    (x: number, y: number, mode: number, widthBytes: number, height: number, data: Iterable<number>) => [
      ...toGbk(`${statement('BITMAP', [x, y, widthBytes, height, mode])},`),
      ...data,
      ...toGbk(LINE_END),
    ],
  )
  drawJPGImage = this.unsupported('图片打印暂不支持')

  private formed<Arguments extends unknown[]>(
    name: string,
    fieldsOf: (...given: Arguments) => Field[],
    encode: (text: string) => Iterable<number> = toGbk,
  ) {
    return this.command((...given: Arguments) => encode(statement(name, fieldsOf(...given)) + LINE_END))
  }

  /** A command whose fields are its arguments: one, unless said otherwise. */
  private plain<Fields extends Field[] = [value: Field]>(name: string) {
    return this.formed(name, (...fields: Fields) => fields)
  }
}
