export { saveProduct } from './save/product'
