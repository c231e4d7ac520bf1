import { UserServiceUrl } from '@/domain/services'
import { accounts, categories, departments } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'

/** Amount, date and counterparty, ready for when the duplicate check is switched on. */
const DUPLICATE_CRITERIA = '[0,1,2]'

export default [
  demoStep('setup', async ({ owner }) => {
    await owner.ok(UserServiceUrl, { action: 'SaveBookSetting', duplicate_bill_judgment: DUPLICATE_CRITERIA })
  }),

  demoStep('finish', async ({ bookkeeper, idOf }) => {
    await bookkeeper.ok(UserServiceUrl, {
      action: 'SaveUserSetting',
      income_category_id: idOf(categories, '销售收入'),
      income_category_id2: idOf(categories, '批发'),
      paytype_id: idOf(accounts, '工商银行'),
      sponsor_id: bookkeeper.employeeId,
      department_id: idOf(departments, '财务部'),
    })
  }),

  demoStep('finish', async ({ owner }) => {
    const { BookList } = await owner.ok(UserServiceUrl, { action: 'GetBookList' })
    const branches = BookList.filter(({ book_id }) => book_id !== owner.book.id).map(({ book_id }) => ({ id: book_id }))
    await owner.ok(UserServiceUrl, { action: 'SaveBookSetting', product_share_zt_list_2: JSON.stringify(branches) })
  }),
]
