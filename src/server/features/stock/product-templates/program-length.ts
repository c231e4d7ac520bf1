/** Formulas run on the request thread, so what one request can make them do is bounded. */
import type { TemplateColumn } from '@/domain/template-columns'
import { refuse } from '@/server/db/refusal'

type Computing = Pick<TemplateColumn, 'formula_list' | 'formula_expression' | 'fun_content'>

/** Characters times lines: 200 lines of a template with 2,000 characters, or 20 of the longest. */
const MAX_WORK = 400_000

function programOf({ formula_list, formula_expression, fun_content }: Computing): string {
  const ofRules = formula_expression?.rules.flatMap((rule) => rule.formula_list) ?? []
  // An empty token counts too.
  return [...formula_list, ...ofRules].map(({ text }) => text || ' ').join('') + fun_content
}

/** Of all formulas, rules and bodies, in characters. */
export function programLength(columns: readonly Computing[]): number {
  return columns.map(programOf).join('').length
}

export function refuseTooManyLines(columns: readonly Computing[], lines: number) {
  const most = Math.floor(MAX_WORK / programLength(columns))
  if (lines > most) refuse(`该模板的公式较长，一次最多保存${most}个产品`)
}
