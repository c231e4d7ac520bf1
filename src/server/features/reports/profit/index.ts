export { profitSources, type ProfitEntry, type ProfitSource } from './sources'
