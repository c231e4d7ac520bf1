/** The editor's tool bar, group by group. */
import type { ChainedCommands, Command, Editor } from '@tiptap/core'
import { isInTable, nextCell, selectionCell } from '@tiptap/pm/tables'

export type Edit = (chain: ChainedCommands) => ChainedCommands

export interface Palette {
  colours: Record<string, string>
  paint(colour: string): Edit
  wipe: Edit
}

export type EditorTool = { label: string; icon: string } & (
  { edit: Edit; isOn?(editor: Editor): boolean } | { palette: Palette }
)

const selectWithNeighbour =
  (axis: 'horiz' | 'vert'): Command =>
  ({ state, commands }) => {
    const cell = isInTable(state) ? selectionCell(state) : null
    const neighbour = cell && nextCell(cell, axis, 1)
    return !!cell && !!neighbour && commands.setCellSelection({ anchorCell: cell.pos, headCell: neighbour.pos })
  }

/** The last row or column takes its table along, which no other tool removes. */
function deleting(what: 'deleteRow' | 'deleteColumn'): Edit {
  return (chain) => chain.command(({ commands }) => commands[what]() || commands.deleteTable())
}

/** `format` names the mark or block that lights the button up. */
function tool(label: string, icon: string, edit: Edit, format?: string): EditorTool {
  return { label, icon, edit, isOn: format ? (editor) => editor.isActive(format) : undefined }
}

function align(label: string, icon: string, textAlign: string): EditorTool {
  return {
    label,
    icon,
    edit: (chain) => chain.setTextAlign(textAlign),
    isOn: (editor) => editor.isActive({ textAlign }),
  }
}

/** These colours are stored in documents, so they do not follow the theme. */
const INKS: Palette = {
  colours: { 红色: '#e5383b', 橙色: '#ed7b14', 绿色: '#0aa35c', 蓝色: '#1989fa', 紫色: '#7a5af8', 灰色: '#8a93a3' },
  paint: (colour) => (chain) => chain.setColor(colour),
  wipe: (chain) => chain.unsetColor(),
}
const MARKERS: Palette = {
  colours: { 红色: '#ffd1d1', 黄色: '#fff3a3', 绿色: '#c9f2d9', 蓝色: '#cfe6ff', 紫色: '#e2d9ff', 灰色: '#e3e6eb' },
  paint: (colour) => (chain) => chain.setBackgroundColor(colour),
  wipe: (chain) => chain.unsetBackgroundColor(),
}

export const TOOL_GROUPS: EditorTool[][] = [
  [
    tool('加粗', 'ri-bold', (chain) => chain.toggleBold(), 'bold'),
    tool('斜体', 'ri-italic', (chain) => chain.toggleItalic(), 'italic'),
    tool('下划线', 'ri-underline', (chain) => chain.toggleUnderline(), 'underline'),
  ],
  [
    tool('插入表格', 'ri-table-2', (chain) => chain.insertTable({ rows: 3, cols: 3, withHeaderRow: false })),
    tool('删除行', 'ri-delete-row', deleting('deleteRow')),
    tool('删除列', 'ri-delete-column', deleting('deleteColumn')),
    tool('插入行', 'ri-insert-row-bottom', (chain) => chain.addRowAfter()),
    tool('插入列', 'ri-insert-column-right', (chain) => chain.addColumnAfter()),
    tool('向右合并', 'ri-contract-right-line', (chain) => chain.command(selectWithNeighbour('horiz')).mergeCells()),
    tool('向下合并', 'ri-merge-cells-vertical', (chain) => chain.command(selectWithNeighbour('vert')).mergeCells()),
    tool('合并单元格', 'ri-merge-cells-horizontal', (chain) => chain.mergeCells()),
    tool('拆分单元格', 'ri-split-cells-horizontal', (chain) => chain.splitCell()),
  ],
  [
    align('居中', 'ri-align-center', 'center'),
    align('左对齐', 'ri-align-left', 'left'),
    align('右对齐', 'ri-align-right', 'right'),
  ],
  [
    tool('有序列表', 'ri-list-ordered', (chain) => chain.toggleOrderedList(), 'orderedList'),
    tool('无序列表', 'ri-list-unordered', (chain) => chain.toggleBulletList(), 'bulletList'),
  ],
  [
    tool('清除格式', 'ri-format-clear', (chain) => chain.unsetAllMarks().unsetTextAlign()),
    { label: '文字颜色', icon: 'ri-font-color', palette: INKS },
    { label: '背景颜色', icon: 'ri-mark-pen-line', palette: MARKERS },
  ],
]
