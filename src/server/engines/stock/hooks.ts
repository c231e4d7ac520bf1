import { products } from '@/server/db/tables/catalogue'
import { bookClearing, removeRecords } from '../book-data'
import { clearStock, GOODS, STOCK_DOCUMENTS, stockClearing } from './clearing'

export default [
  stockClearing,
  bookClearing.add({
    stage: 'records',
    titles: () => [GOODS],
    tables: [products],
    clear({ book }) {
      clearStock(book)
      removeRecords(
        book,
        GOODS,
        products,
        undefined,
        `产品仍被本账套或共享账套的单据使用，请同时勾选“${STOCK_DOCUMENTS}”`,
      )
    },
  }),
]
