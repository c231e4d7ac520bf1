/** Where goods are filed. Pass the goods book, or for the trees of custom products the book itself. */
import { inArray, type SQLWrapper } from 'drizzle-orm'
import { bookRecords, type Book, type Condition } from '@/server/db/book'
import { goodsClasses, type GoodsClass } from '@/server/db/tables/catalogue'

export const classRecords = bookRecords(goodsClasses, '分类')

/** From the top level down to the class itself. */
export function pathOfClass(book: Book, id: number | null): GoodsClass[] {
  const node = classRecords.getOptional(book, id)
  return node ? [...pathOfClass(book, node.parentId), node] : []
}

/** A path as a record's reply gives it. */
export function classNames(path: readonly GoodsClass[]) {
  const [category_name = '', category_name2 = '', category_name3 = ''] = path.map(({ name }) => name)
  return { category_id: path.map(({ id }) => id), category_name, category_name2, category_name3 }
}

function withDescendants(book: Book, ids: number[]): number[] {
  const children = classRecords.all(book, inArray(goodsClasses.parentId, ids)).map(({ id }) => id)
  return children.length > 0 ? [...ids, ...withDescendants(book, children)] : ids
}

/** The column names the class or one below it. No class is no condition. */
export function inClass(book: Book, column: SQLWrapper, id: number | null | undefined): Condition {
  return id ? inArray(column, withDescendants(book, [id])) : undefined
}
