import { profitSources } from '@/server/features/reports/profit'
import { STOCK_PROFIT_SOURCES } from './profit'

export default [profitSources.add(...STOCK_PROFIT_SOURCES)]
