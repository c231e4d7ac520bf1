/** How the four summary tabs differ. */
import { figureIn } from '@/app/core/formatters'
import { postHttp } from '@/app/core/http'
import type { Tone } from '@/app/platform/tone'
import { amountIn, type FigureCell } from '@/app/ui/report/figure'
import { FinanceServiceUrl } from '@/domain/services'
import type { Reply, RequestOf } from '@/protocol/declare'
import type { Dimension, financeReportActions, Summary } from '@/protocol/reports/finance-reports'

export type SearchParams = RequestOf<typeof financeReportActions.GetIncomeExpenseOverview>

type Headlines = Partial<Record<'total_income' | 'income_fee' | 'total_expenditure' | 'expenditure_fee', string>>
type AnySummary = Summary & Headlines & { total_count?: number }

export interface SummaryKind {
  load(fields: SearchParams & { dimension: Dimension }, includesDebts: 0 | 1): Promise<Reply<AnySummary>>
  headlines(summary?: AnySummary): [FigureCell, FigureCell]
  /** Of the first headline and of the rows' amounts. */
  tone: Tone
  /** Only the summaries of bills have a title, a tick for their debts, and handlers. */
  bills?: { title: string; tick: string }
  emptyText: string
}

function debts(name: string, action: 'GetReceivableSummaryReport' | 'GetPayableSummaryReport'): SummaryKind {
  return {
    load: (fields) => postHttp(FinanceServiceUrl, { action, ...fields }),
    headlines: (summary) => [
      { label: `${name}总额`, value: amountIn(summary, 'total_amount') },
      { label: `${name}笔数`, value: figureIn(summary, 'total_count', '0') },
    ],
    tone: 'danger',
    emptyText: `暂无${name}数据`,
  }
}

export const SUMMARIES = {
  income: {
    load: (fields, include_receivable) =>
      postHttp(FinanceServiceUrl, { action: 'GetIncomeSummaryReport', ...fields, include_receivable }),
    headlines: (summary) => [
      { label: '收入总额', value: amountIn(summary, 'total_income') },
      { label: '收入手续费', value: amountIn(summary, 'income_fee') },
    ],
    tone: 'primary',
    bills: { title: '收入汇总明细', tick: '包括应收款' },
    emptyText: '暂无收入数据',
  },
  expenditure: {
    load: (fields, include_payable) =>
      postHttp(FinanceServiceUrl, { action: 'GetExpenditureSummaryReport', ...fields, include_payable }),
    headlines: (summary) => [
      { label: '支出总额', tip: '(不含手续费)', value: amountIn(summary, 'total_expenditure') },
      { label: '手续费', value: amountIn(summary, 'expenditure_fee') },
    ],
    tone: 'danger',
    bills: { title: '支出汇总明细', tick: '包括应付款' },
    emptyText: '暂无支出数据',
  },
  receivable: debts('应收', 'GetReceivableSummaryReport'),
  payable: debts('应付', 'GetPayableSummaryReport'),
} satisfies Record<string, SummaryKind>
