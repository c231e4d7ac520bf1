import { FIRST_WAREHOUSE } from '@/domain/goods'
import { keysOf } from '@/domain/records'
import { goodsClasses, units, warehouses } from '@/server/db/tables/catalogue'
import { bookCreated } from '../access'
import { clearsTable } from '../book-data'
import { classRecords } from './classes'
import { ownGoodsOf } from './goods-book'
import { unitRecords, warehouseRecords } from './records'

/** What no product or service can be saved without, so that a new company need not begin with its lists. */
const FIRST_CLASSES = { producttype: '默认分类', servicetype: '默认服务' }
const FIRST_UNITS = ['个', '件', '盒', '箱', '瓶', '包', '袋', '套', '次']

export default [
  bookCreated.add((book) => {
    const goods = ownGoodsOf(book)
    warehouseRecords.insert(goods, { name: FIRST_WAREHOUSE })
    for (const kind of keysOf(FIRST_CLASSES)) classRecords.insert(goods, { kind, name: FIRST_CLASSES[kind], sort: 1 })
    // As the form makes a unit of which only the name is entered.
    for (const name of FIRST_UNITS) unitRecords.insert(goods, { name, allowsDecimal: true })
  }),
  clearsTable('lists', '产品分类', goodsClasses),
  clearsTable('lists', '产品单位', units),
  clearsTable('lists', '仓库', warehouses),
]
