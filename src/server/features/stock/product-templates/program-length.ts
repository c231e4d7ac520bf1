/** Formulas run on the request thread, so what one request can make them do is bounded. */
import { programLength, type TemplateColumn } from '@/domain/template-columns'
import { refuse } from '@/server/db/refusal'

/** Characters times lines: 200 lines of a template with 2,000 characters, or 20 of the longest. */
const MAX_WORK = 400_000

export function refuseTooManyLines(columns: readonly TemplateColumn[], lines: number) {
  const most = Math.floor(MAX_WORK / programLength(columns))
  if (lines > most) refuse(`该模板的公式较长，一次最多保存${most}个产品`)
}
