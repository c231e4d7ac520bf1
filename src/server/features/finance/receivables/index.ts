export { rightsToList } from './lists/items'
export { counterpartySummary, groupSummary, projectSummary, summaryTotal } from './lists/summary'
