import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from './declare'
import { paging, text } from './fields'

export interface BookRow {
  book_id: number
  book_name: string
}

export const bookActions = declareActions(UserServiceUrl, {
  /** The books of the current company that the user may enter. */
  GetBookList: { request: z.object({ ...paging, keyword: text('关键词') }), reply: reply<{ BookList: BookRow[] }>() },
})

declare module './declare' {
  interface UserService extends Declared<typeof bookActions> {}
}
