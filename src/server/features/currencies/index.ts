import { bookRecords } from '@/server/db/book'
import { currencies } from '@/server/db/tables/master-data'

export const currencyRecords = bookRecords(currencies, '币种')
