import { and, desc, eq, isNull, ne } from 'drizzle-orm'
import { M_FLOW_TYPE } from '@/domain/codes'
import { placeholderActions } from '@/protocol/master-data/placeholders'
import { inBook } from '@/server/db/book'
import { pageOf } from '@/server/db/search'
import { bills } from '@/server/db/tables/bills'
import { billScope } from '@/server/engines/bills'
import { action } from '@/server/http/action'

export const getIncomeList = action(placeholderActions.GetIncomeList, {
  right: ['income_list', 'show'],
  run(caller, paging) {
    const { book } = caller
    const { limit, offset } = pageOf({ ...paging, pageIndex: paging.pageIndex ?? 1 })
    const listed = and(eq(bills.flowType, M_FLOW_TYPE.Income), isNull(bills.deletedAt), ne(bills.part, 'line'))
    const IncomeList = book.db
      .select({ id: bills.id })
      .from(bills)
      .where(inBook(book, bills, listed, billScope(caller, [M_FLOW_TYPE.Income])))
      .orderBy(desc(bills.id))
      .limit(limit)
      .offset(offset)
      .all()
    return { IncomeList }
  },
})
