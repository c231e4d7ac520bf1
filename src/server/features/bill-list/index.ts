export { keywordCriterion, selectBills } from './filter'
export { requireListRight } from './modes'
export { addListStatistics } from './statistics'
export { totalsOf } from './totals'
