/** Writes a template's columns briefly, for the demo company and for tests. */
import {
  CALCULATION,
  CONTROL,
  CUSTOM_ORDER_TYPES,
  fieldOf,
  SUMMARY_ROWS,
  type FormulaToken,
  type TemplateColumn,
} from './template-columns'

export interface ColumnOutline extends Partial<
  Pick<TemplateColumn, 'min_value' | 'max_value' | 'decimal_point' | 'module_type_arr'>
> {
  /** A number by default. */
  control?: keyof typeof CONTROL
  /** Tokens between blanks: "ceil( 长 * 2 )". */
  formula?: string
  /** The title of the column that selects, and a formula for each of its values. */
  rules?: [selector: string, formulas: Record<string, string>]
  body?: string
}

/** By title. The summary rows go by their usual ones, and are added if they are left out. */
export type TemplateOutline = Record<string, ColumnOutline>

const summaryRowTitled = (title: string) => SUMMARY_ROWS.find(({ field_title }) => field_title === title)

export const ownTitlesOf = (outline: TemplateOutline) =>
  Object.keys(outline).filter((title) => !summaryRowTitled(title))

export function outlinedColumns(
  outline: TemplateOutline,
  libraryIdOf: (title: string) => number | undefined,
): TemplateColumn[] {
  const idOf = (title: string) => summaryRowTitled(title)?.field_id ?? String(libraryIdOf(title))

  function tokenOf(text: string): FormulaToken {
    if (text in outline) return { type: 'attr', text, param: fieldOf(idOf(text)), cursor: 0 }
    if (/^\w+\($/.test(text)) return { type: 'fun', text, param: text.slice(0, -1), cursor: 0 }
    return { type: /^\d/.test(text) ? 'num' : 'operator', text, param: '', cursor: 0 }
  }
  const tokensOf = (formula = '') => formula.split(' ').filter(Boolean).map(tokenOf)

  return [...ownTitlesOf(outline), ...SUMMARY_ROWS.map(({ field_title }) => field_title)].map((title, index) => {
    const { control = 'number', formula, rules, body = '', ...given } = outline[title] ?? {}
    const summaryRow = summaryRowTitled(title)
    return {
      field_id: idOf(title),
      field: fieldOf(idOf(title)),
      field_title: title,
      control_type: CONTROL[control],
      calculation_type: CALCULATION[body ? 'body' : formula || rules ? 'formula' : 'typed'],
      formula_list: tokensOf(formula),
      formula_expression: rules
        ? {
            col_id: idOf(rules[0]),
            rules: Object.entries(rules[1]).map(([value, text]) => ({ value, formula_list: tokensOf(text) })),
          }
        : null,
      fun_content: body,
      min_value: '0',
      max_value: '0',
      decimal_point: '0',
      is_sys: summaryRow ? '1' : '0',
      module_type_arr: summaryRow?.module_type_arr ?? [...CUSTOM_ORDER_TYPES],
      sort_id: String(index + 1),
      ...given,
    }
  })
}

/** Values by title, as a line holds them. */
export function outlinedLine(columns: readonly TemplateColumn[], values: Record<string, string | number>) {
  return Object.fromEntries(columns.map(({ field, field_title }) => [field, String(values[field_title] ?? '')]))
}
