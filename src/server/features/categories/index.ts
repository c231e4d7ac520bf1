export { appendCategory, categoriesInOrder, categoryRecords, moduleOf, ofKind } from './categories'
