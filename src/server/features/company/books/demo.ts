import { UserServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

/** Counterparties, subjects and handlers. */
const BASICS = '3,5'

export default [
  demoStep('finish', async ({ owner }) => {
    const { book_id } = await owner.ok(UserServiceUrl, { action: 'SaveBook', book_name: '滨江分店', remark: '筹备中' })
    await owner.ok(UserServiceUrl, {
      action: 'CopyBookData',
      op_book_id: owner.book.id,
      target_books: book_id,
      copy_modules: BASICS,
    })
  }),
]
