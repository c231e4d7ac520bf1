import { FIRST_WAREHOUSE } from '@/domain/goods'
import { goodsClasses, units, warehouses } from '@/server/db/tables/catalogue'
import { bookCreated } from '../access'
import { clearsTable } from '../book-data'
import { ownGoodsOf } from './goods-book'
import { warehouseRecords } from './records'

export default [
  bookCreated.add((book) => warehouseRecords.insert(ownGoodsOf(book), { name: FIRST_WAREHOUSE })),
  clearsTable('lists', '产品分类', goodsClasses),
  clearsTable('lists', '产品单位', units),
  clearsTable('lists', '仓库', warehouses),
]
