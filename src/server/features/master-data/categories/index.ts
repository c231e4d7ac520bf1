export { appendCategory, categoriesInOrder, moduleOf, ofKind } from './categories'
