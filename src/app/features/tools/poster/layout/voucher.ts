/** The poster of a bill: number, amount, rows, remark, pictures and the company's name. */
import type { BoxShape, Drawing, Measure, Shape, TextShape } from '@/app/platform/device/drawing'
import { isPositive, isBlankOrZero } from '@/domain/values'
import { CENTRE, CONTENT_WIDTH, INK, LEFT, RIGHT, rule, sheet, stack, TITLE, type BlockAt } from './sheet'
import { cutText, wrapText } from './wrapping'

export type VoucherRow = readonly [label: string, value: string, color?: string]

export interface Voucher {
  title: string
  number: string
  symbol: string
  amount: string
  fee: string
  /** A row whose value is blank or zero is left out. */
  rows: readonly VoucherRow[]
  remark: string
  /** A picture that could not be read leaves an empty square. */
  pictures: readonly (ImageBitmap | undefined)[]
  company: string
}

const CAPTION = { size: 20, color: INK.muted }
const AMOUNT_TOP = 154

function panel(y: number, bottom: number, radius = 16): BoxShape {
  return { x: LEFT, y, width: CONTENT_WIDTH, height: bottom - y, color: '#F7F8FA', radius }
}

function numberPill(number: string, measure: Measure): Shape[] {
  if (isBlankOrZero(number)) return []
  const [padding, gap] = [22, 8]
  const label = { text: '编号', y: 88, size: 18, color: '#6AA1F8' }
  const value = { ...label, text: cutText(number, 24), size: 20 }
  const labelWidth = measure(label.text, label.size) + gap
  const width = 2 * padding + labelWidth + measure(value.text, value.size)
  const x = RIGHT - width
  return [
    { x, y: 62, width, height: 40, color: '#EAF3FF', radius: padding },
    { ...label, x: x + padding },
    { ...value, x: x + padding + labelWidth },
  ]
}

function amountCard({ symbol, amount, fee }: Voucher, measure: Measure): BlockAt {
  return (top) => {
    const sign = { text: symbol, y: top + 120, size: 32, color: INK.strong, stroke: 2 }
    const figure = { ...sign, text: amount || '0.00', size: 54, stroke: 3 }
    const signWidth = measure(sign.text, sign.size) + 8
    const x = CENTRE - (signWidth + measure(figure.text, figure.size)) / 2
    const caption: TextShape = { ...CAPTION, text: '账单金额', x: CENTRE, y: top + 46, align: 'center' }
    const feeLines = isPositive(fee) ? [{ ...caption, text: `手续费 ${fee}`, y: top + 168, size: 24 }] : []
    const bottom = top + 160 + 48 * feeLines.length
    return {
      shapes: [panel(top, bottom), caption, { ...sign, x }, { ...figure, x: x + signWidth }, ...feeLines],
      bottom: bottom + 30,
    }
  }
}

function detailRow([label, value, color = INK.normal]: VoucherRow, isLast: boolean, measure: Measure): BlockAt {
  const [size, lineHeight] = [22, 38]
  const lines = wrapText(value, Math.max(6, Math.floor((CONTENT_WIDTH - measure(label, size) - 30) / size)))
  return (top) => {
    const y = top + 54
    const bottom = top + 84 + lineHeight * (lines.length - 1)
    const look = { x: RIGHT, size, color, align: 'right', stroke: 1 } as const
    return {
      shapes: [
        { text: label, x: LEFT, y, size, color: INK.muted },
        ...lines.map((text, at) => ({ ...look, text, y: y + lineHeight * at })),
        ...(isLast ? [] : [rule(bottom, '#F5F5F5')]),
      ],
      bottom,
    }
  }
}

function remarkCard(remark: string): BlockAt {
  const [x, lineHeight] = [74, 44]
  const lines = wrapText(remark, 20)
  return (above) => {
    const top = above + 24
    const bottom = top + 110 + lineHeight * (lines.length - 1)
    return {
      shapes: [
        panel(top, bottom),
        { ...CAPTION, text: '备注', x, y: top + 44 },
        ...lines.map((text, at) => ({ text, x, y: top + 82 + lineHeight * at, size: 22, color: INK.soft })),
      ],
      bottom,
    }
  }
}

function pictureCells(pictures: Voucher['pictures']): BlockAt {
  const heading: BlockAt = (top) => ({
    shapes: [{ ...CAPTION, text: '图片附件', x: LEFT, y: top + 40 }],
    bottom: top + 54,
  })
  const cells = pictures.map((picture): BlockAt => (above) => {
    const top = above + 20
    const bottom = top + Math.round(CONTENT_WIDTH * (picture ? picture.height / picture.width : 1))
    return { shapes: [{ ...panel(top, bottom, 12), picture }], bottom }
  })
  return stack([heading, ...cells])
}

/** Its bottom is the closing line's baseline. */
function signature(company: string): BlockAt {
  return (top) => {
    if (!company) return { shapes: [], bottom: Math.max(top + 46, 860) }
    const bottom = Math.max(top + 102, 910)
    const pitch = 14
    const dash = { ...rule(bottom - 72, '#DDDDDD'), width: 8 }
    const dashes = Array.from({ length: Math.ceil(CONTENT_WIDTH / pitch) }, (_, at) => ({
      ...dash,
      x: LEFT + pitch * at,
    }))
    const name = { text: cutText(company, 20), x: CENTRE, y: bottom - 34, size: 24, color: INK.muted }
    return { shapes: [...dashes, { ...name, align: 'center' }], bottom }
  }
}

export function layOutVoucher(voucher: Voucher, measure: Measure): Drawing {
  const { title, number, remark, pictures, company } = voucher
  const rows = voucher.rows.filter(([, value]) => !isBlankOrZero(value))
  const { shapes, bottom } = stack([
    amountCard(voucher, measure),
    ...rows.map((row, at) => detailRow(row, at === rows.length - 1, measure)),
    !isBlankOrZero(remark) && remarkCard(remark),
    pictures.length > 0 && pictureCells(pictures),
    signature(company),
  ])(AMOUNT_TOP)
  return sheet([{ ...TITLE, text: title, x: LEFT }, ...numberPill(number, measure), rule(126), ...shapes], bottom)
}
