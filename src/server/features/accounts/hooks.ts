import { bookCreated } from '@/server/engines/access'
import { accountRecords } from './accounts'

export default [bookCreated.add((book) => accountRecords.insert(book, { name: '现金' }))]
