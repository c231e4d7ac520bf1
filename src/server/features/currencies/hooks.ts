import { BASE_CURRENCY } from '@/domain/master-data'
import { currencies } from '@/server/db/tables/master-data'
import { bookCreated } from '@/server/engines/access'

export default [
  bookCreated.add((book) => {
    book.db
      .insert(currencies)
      .values({ ...BASE_CURRENCY, bookId: book.id })
      .run()
  }),
]
