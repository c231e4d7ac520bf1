export { figuresBy } from './figures'
export { counterpartyFinances, projectFinances } from './summaries'
