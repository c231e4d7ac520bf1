/** An asset's label: a ruled table with the name on top, and a QR code of the number beside the other rows. */
import { m_isEmptyValue } from '@/domain/values'
import { FONT_DOTS, labelSheet } from './label-sheet'
import type { LabelJob } from './measures'

export interface AssetLabel {
  name?: string
  no?: string
  user?: string
  department?: string
  company?: string
}

/** Dots between the table and the label's edges. */
export const MARGIN = { left: 12, right: 28, vertical: 12 }
/** The QR code takes this share of the width, and is reckoned at 25 cells a side. */
export const QR = { percent: 30, cells: 25, sidePadding: 12, verticalPadding: 8 }

const TEXT_LEFT = 18
const RULE_DOTS = 2
const ROWS = [
  ['no', '编号'],
  ['user', '使用人'],
  ['department', '部门'],
  ['company', '公司'],
] as const

export function assetTextsOf({ data, content = [] }: LabelJob<AssetLabel>) {
  const shown = ROWS.filter(([part]) => content.includes(part) && !m_isEmptyValue(data[part]))
  return {
    title: `名称：${data.name ?? ''}`,
    rows: shown.map(([part, label]) => `${label}：${data[part]}`),
    code: content.includes('qrcode') ? data.no : undefined,
  }
}

export function assetLabel(job: LabelJob<AssetLabel>): number[] {
  const { title, rows, code } = assetTextsOf(job)
  const { printer, width, height, text, print } = labelSheet(job)
  const rowHeight = Math.floor((height - 2 * MARGIN.vertical) / (rows.length + 1))
  const topOf = (row: number) => MARGIN.vertical + row * rowHeight
  const [left, right, top, bottom] = [MARGIN.left, width - MARGIN.right, topOf(0), topOf(rows.length + 1)]
  const cell = Math.max(Math.floor((width * QR.percent) / 100 / QR.cells), 2)
  const divider = code ? right - cell * QR.cells - QR.sidePadding : right

  const across = (y: number, end = right) => printer.line(left, y, end, y, RULE_DOTS)
  const down = (x: number, start = top) => printer.line(x, start, x, bottom, RULE_DOTS)
  const write = (row: number, line: string) =>
    text(TEXT_LEFT, topOf(row) + Math.floor((rowHeight - FONT_DOTS) / 2), line)

  across(top)
  down(left)
  down(right)
  write(0, title)
  across(topOf(1))
  rows.forEach((line, at) => {
    if (at > 0) across(topOf(at + 1), divider)
    write(at + 1, line)
  })
  if (code) {
    const areaHeight = bottom - topOf(1)
    const size = Math.min(cell * QR.cells, areaHeight - QR.verticalPadding)
    // Rounded first, because a width with decimals would leave the difference a hair short.
    const x = divider + Math.floor((Math.round(right - divider) - size) / 2)
    printer.setQrcode(x, topOf(1) + Math.floor((areaHeight - size) / 2), 'M', cell, 'A', 0, code)
    down(divider, topOf(1))
  }
  across(bottom)
  return print()
}
