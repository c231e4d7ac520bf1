import { clearsTable } from '../book-data'
import { seals } from './tables'

export default [clearsTable('settings', '封账记录', seals, { right: ['account_seal', 'delete'] })]
