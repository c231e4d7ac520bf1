/**
 * The figures of the home tab and the hubs. Each is the sum of what features contribute to it, and equals the
 * header of the list that its tile opens: a role that may not see that list gets 0.00.
 */
import type { Cents } from '@/domain/money'
import type { ModuleKey } from '@/domain/permissions'
import type { FinanceFigure, StockFigure } from '@/protocol/shell/home'
import { canList, type Caller } from '@/server/engines/access'
import { defineHook } from '@/server/engines/hooks'

export interface FigureSource {
  figure: Exclude<FinanceFigure, 'total_profit' | 'month_profit'> | StockFigure
  /** The module whose list the figure sums up. */
  module: ModuleKey
  /** Over the records that the caller's data rights let them see. */
  total(caller: Caller): Cents
}

export const summaryFigures = defineHook<FigureSource>()

export function figureFor(caller: Caller, figure: FigureSource['figure']): Cents {
  return summaryFigures
    .entries()
    .filter((source) => source.figure === figure && canList(caller, source.module))
    .reduce((sum, source) => sum + source.total(caller), 0)
}
