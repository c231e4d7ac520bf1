/** The short texts that say how a column is computed and limited. */
import {
  CALCULATION,
  CONTROL,
  formulaText,
  limitsOf,
  type RuleRecord,
  type TemplateColumn,
} from '@/domain/template-columns'
import { isBlankOrZero } from '@/domain/values'

type Columns = readonly TemplateColumn[]

function getFormulaText({ calculation_type, formula_list }: TemplateColumn): string {
  return calculation_type === CALCULATION.formula ? formulaText(formula_list) : ''
}

/** The column that selects among the rules may have been deleted since. */
export function selectorTitle({ col_id }: RuleRecord, columns: Columns): string {
  return columns.find(({ field_id }) => field_id === col_id)?.field_title ?? '列'
}

function getColRuleText({ formula_expression: record }: TemplateColumn, columns: Columns): string {
  return record?.rules.length ? `${selectorTitle(record, columns)}（${record.rules.length}条）` : ''
}

function rangeParts(column: TemplateColumn, unlimited: string): [range: string, decimals: string] {
  if (column.control_type !== CONTROL.number) return ['', '']
  const { min, max } = limitsOf(column)
  return [
    min || max ? `${min ?? unlimited} ~ ${max ?? unlimited}` : '',
    isBlankOrZero(column.decimal_point) ? '' : `${column.decimal_point}位小数`,
  ]
}

const getRangeText = (column: TemplateColumn) => rangeParts(column, '不限').filter(Boolean).join('，')
const bodyNote = ({ calculation_type }: TemplateColumn) => (calculation_type === CALCULATION.body ? '函数计算' : '')
const labelled = (label: string, text: string) => text && `${label} ${text}`

export function editorLines(column: TemplateColumn, columns: Columns): string[] {
  return [
    labelled('公式:', getFormulaText(column)),
    labelled('按列值规则:', getColRuleText(column, columns)),
    labelled('区间:', getRangeText(column)),
    bodyNote(column),
  ].filter(Boolean)
}

export function detailLines(column: TemplateColumn): string[] {
  const [range, decimals] = rangeParts(column, '无')
  return [
    labelled('公式:', getFormulaText(column)),
    bodyNote(column),
    labelled('区间:', range && decimals ? `${range}（${decimals}）` : range),
  ].filter(Boolean)
}

export function getRuleMark(column: TemplateColumn): string {
  if (column.calculation_type === CALCULATION.body) return '已设置函数'
  if (!isBlankOrZero(getFormulaText(column))) return '已设置公式'
  return column.formula_expression?.rules.length || getRangeText(column) ? '已设置规则' : ''
}
