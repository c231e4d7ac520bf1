import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, flag, id, idList, integer, json, optionalId, paging, requiredText, text } from '../fields'
import { codeFields } from '../identity/verification'

export interface BookRow {
  book_id: number
  book_name: string
}

interface BookInfo {
  book_name: string
  sort_id: number
  remark: string
}

/** A group of the data that can be cleared; a ticked item goes. */
export interface DataModule {
  title: string
  child: { title: string; is_checked: 0 | 1 }[]
}

const op_book_id = id('账套')
const confirmed = { op_book_id, loginName: requiredText('手机号'), ...codeFields }

const error = '要清除的数据不正确'
const dataItem = z.object({ title: requiredText('数据名称'), is_checked: flag() }, { error })
const dataModules = z.array(z.object({ child: z.array(dataItem, { error }) }, { error }), { error })

export const bookActions = declareActions(UserServiceUrl, {
  /** The books of the current company that the user may enter. */
  GetBookList: { request: z.object({ ...paging, keyword: text('关键词') }), reply: reply<{ BookList: BookRow[] }>() },
  GetBookInfo: { request: z.object({ op_book_id }), reply: reply<{ BookInfo: BookInfo }>() },
  SaveBook: {
    request: z.object({
      op_book_id: optionalId('账套'),
      book_name: requiredText('账套名称', 50),
      sort_id: blankable(integer('排序', { min: 0, max: 999_999 })).optional(),
      remark: text('备注信息', 2000).optional(),
    }),
    reply: reply<{ book_id: number }>(),
  },
  GetBookModuleList: { request: z.object({ op_book_id }), reply: reply<{ module_list: DataModule[] }>() },
  ClearBookModuleData: {
    request: z.object({ ...confirmed, module_list: json(dataModules, '要清除的数据') }),
    reply: reply(),
  },
  DeleteBookWithVerificationCode: { request: z.object(confirmed), reply: reply() },
  /** The message of a success says what each target has gained. */
  CopyBookData: {
    request: z.object({ op_book_id, target_books: idList('目标账本'), copy_modules: idList('数据模块') }),
    /** Tells whether the same request has to be sent again for the rest. */
    reply: reply<{ is_unfinished: 0 | 1 }>(),
  },
})

declare module '../declare' {
  interface UserService extends Declared<typeof bookActions> {}
}
