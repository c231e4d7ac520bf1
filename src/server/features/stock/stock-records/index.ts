export { describeSpec, ofProduct, specMatching } from './specs'
