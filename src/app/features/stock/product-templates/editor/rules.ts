/** How the two rule popups read and write a column's calculation. */
import { CALCULATION, SUMMARY_ROWS, type RuleRecord, type TemplateColumn } from '@/domain/template-columns'
import { isBlankOrZero } from '@/domain/values'

export type RuleForm = Pick<
  TemplateColumn,
  | 'calculation_type'
  | 'formula_list'
  | 'formula_expression'
  | 'fun_content'
  | 'min_value'
  | 'max_value'
  | 'decimal_point'
>

const unlessZero = (text: string) => (isBlankOrZero(text) ? '' : text)

export function ruleFormOf(column: TemplateColumn): RuleForm {
  const { calculation_type, formula_list, formula_expression, fun_content } = column
  return {
    calculation_type,
    formula_list,
    formula_expression,
    fun_content,
    min_value: unlessZero(column.min_value),
    max_value: unlessZero(column.max_value),
    decimal_point: unlessZero(column.decimal_point),
  }
}

/** Only what the chosen way of calculating uses is kept. Limits and decimals always are. */
export function confirmedRules(form: RuleForm): RuleForm {
  return {
    ...form,
    ...(form.calculation_type !== CALCULATION.formula && { formula_list: [], formula_expression: null }),
    ...(form.calculation_type !== CALCULATION.body && { fun_content: '' }),
  }
}

export const blankRule = (): RuleRecord['rules'][number] => ({ value: '', formula_list: [] })

export function colRuleFormOf(record: RuleRecord | null): RuleRecord {
  const rules = record?.rules.map((rule) => ({ ...rule })) ?? []
  return { col_id: record?.col_id ?? '', rules: rules.length > 0 ? rules : [blankRule()] }
}

/** The columns that may select among the rules of `edited`. */
export function colOptions(columns: readonly TemplateColumn[], edited: TemplateColumn) {
  const others = columns.filter(({ field_id }) => field_id !== edited.field_id)
  return [...others, ...SUMMARY_ROWS].map(({ field_id, field_title }) => ({ label: field_title, value: field_id }))
}

export function colRulesProblem({ col_id, rules }: RuleRecord): string | undefined {
  if (col_id === '') return '请选择列'
  if (rules.length === 0) return '请至少添加一条规则'
  for (const [index, { value, formula_list }] of rules.entries()) {
    if (isBlankOrZero(value)) return `第${index + 1}条规则请输入列值`
    if (formula_list.length === 0) return `第${index + 1}条规则请设置公式`
  }
  return undefined
}
