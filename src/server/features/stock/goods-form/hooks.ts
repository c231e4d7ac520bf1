import { clearsTable } from '@/server/engines/book-data'
import { librarySpecs } from './tables'

export default [clearsTable('lists', '规格库', librarySpecs)]
