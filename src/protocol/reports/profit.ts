import { z } from 'zod'
import { ACCOUNTING_MODES, PROFIT_GROUPS, PROFIT_REPORTS, type ProfitGroup } from '@/domain/profit'
import { isKeyOf } from '@/domain/records'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { oneOf, optionalId, text } from '../fields'
import type { Figure, NamedAmount } from './figure'
import { period } from './finance-reports'

export interface CategoryGroup {
  id: string
  type: ProfitGroup
  name: string
  /** The child without an id stands for what has no subject. */
  child: { id?: number; name: string }[]
}

interface ProfitSection {
  total: Figure
  list: NamedAmount[]
}

export type Profit = Partial<Record<ProfitGroup, ProfitSection>> & { summary: { total: Figure } }

export type ProjectProfitField =
  Exclude<ProfitGroup, 'other_inbound' | 'other_outbound' | 'stock_balance_diff'> | 'other_in' | 'other_out'

export type ProjectProfit = Record<ProjectProfitField | 'profit', Figure> & { project_id: number; project_name: string }

const MAX_KEYS_LENGTH = 50_000

const isCategoryKey = (key: string) => isKeyOf(PROFIT_GROUPS, key.replace(/:\d{1,15}$/, ''))

const query = z.object({
  accounting_mode: oneOf(ACCOUNTING_MODES, '核算方式'),
  ...period,
  /** Here alone, it names the handler. */
  payee_id: optionalId('经手人'),
  project_id: optionalId('项目'),
  /** Comma-joined category keys; none means all. */
  category_ids: text('分类', MAX_KEYS_LENGTH)
    .transform((keys) => keys.split(',').filter(Boolean))
    .refine((keys) => keys.every(isCategoryKey), { error: '分类不正确' }),
})

export type ProfitQuery = z.output<typeof query>

export const profitActions = declareActions(FinanceServiceUrl, {
  GetProfitCategories: {
    request: z.object({ report_type: oneOf(PROFIT_REPORTS, '报表类型') }),
    reply: reply<{ data: CategoryGroup[] }>(),
  },
  GetProfitOverview: { request: query, reply: reply<{ data: Profit }>() },
  GetProjectProfitOverview: {
    request: query,
    reply: reply<{ data: { totals: { profit: Figure }; list: ProjectProfit[] } }>(),
  },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof profitActions> {}
}
