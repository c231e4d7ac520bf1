export { stockTakes } from './tables'
