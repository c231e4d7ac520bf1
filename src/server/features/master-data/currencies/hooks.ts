import { ne } from 'drizzle-orm'
import { BASE_CURRENCY } from '@/domain/master-data'
import { refuse } from '@/server/db/refusal'
import { countRows } from '@/server/db/search'
import { accounts, currencies } from '@/server/db/tables/master-data'
import { bookCreated } from '@/server/engines/access'
import { clearsTable } from '@/server/engines/book-data'

export default [
  bookCreated.add((book) => {
    book.db
      .insert(currencies)
      .values({ ...BASE_CURRENCY, bookId: book.id })
      .run()
  }),
  clearsTable('lists', '外币', currencies, {
    where: () => ne(currencies.id, BASE_CURRENCY.id),
    after(book) {
      if (countRows(book, accounts, ne(accounts.currencyId, BASE_CURRENCY.id)) > 0)
        refuse('“外币”仍在使用，请同时勾选“支付账户”')
    },
  }),
]
