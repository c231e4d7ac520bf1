export { projectScope } from './projects'
