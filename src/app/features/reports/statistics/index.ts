export { hasStatistics } from './modules'
