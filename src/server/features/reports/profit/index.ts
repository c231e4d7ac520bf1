export { profitSources, type ProfitCriteria, type ProfitEntry, type ProfitSource } from './sources'
