export { projectRecords, projectScope } from './projects'
