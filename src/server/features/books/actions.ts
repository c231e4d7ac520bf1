import { bookActions } from '@/protocol/books'
import { pageOf } from '@/server/db/search'
import { membershipsOf } from '@/server/engines/access'
import { action } from '@/server/http/action'

export const getBookList = action(bookActions.GetBookList, {
  right: 'none',
  run({ db, user, company }, request) {
    const { limit, offset } = pageOf(request)
    const keyword = request.keyword.toLowerCase()
    const BookList = membershipsOf(db, user.id)
      .filter(({ book }) => book.companyId === company.id && book.name.toLowerCase().includes(keyword))
      .slice(offset, offset + limit)
      .map(({ book }) => ({ book_id: book.id, book_name: book.name }))
    return { BookList }
  },
})
