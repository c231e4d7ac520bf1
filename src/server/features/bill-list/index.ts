export { keywordCriterion, selectBills } from './filter'
export { addListStatistics } from './statistics'
export { totalsOf } from './totals'
