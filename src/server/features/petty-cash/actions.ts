import { and, eq, gt } from 'drizzle-orm'
import { ITEM_KIND } from '@/domain/bills'
import { fromCents } from '@/domain/money'
import { pettyCashActions } from '@/protocol/petty-cash'
import { containing, pageOf } from '@/server/db/search'
import { sumOf } from '@/server/db/sums'
import { employees } from '@/server/db/tables/access'
import { bills } from '@/server/db/tables/bills'
import { billScope } from '@/server/engines/bills'
import { countedItems } from '@/server/engines/open-items'
import { action } from '@/server/http/action'

export const getPettyCashEmployeeList = action(pettyCashActions.GetPettyCashEmployeeList, {
  right: [
    ['pettycash_list', 'show'],
    ['pettycash_list', 'add'],
  ],
  run(caller, request) {
    const { book } = caller
    const { limit, offset } = pageOf(request)
    const held = sumOf(bills.balance)
    const rows = book.db
      .select({ id: employees.id, name: employees.name, held })
      .from(bills)
      .innerJoin(employees, eq(employees.id, bills.employeeId))
      .where(
        and(
          countedItems(book, ITEM_KIND.Petty_Pay_Debt),
          billScope(caller),
          containing(request.keyword, employees.name),
        ),
      )
      .groupBy(employees.id)
      .having(request.is_selector ? gt(held, 0) : undefined)
      .orderBy(employees.id)
      .limit(limit)
      .offset(offset)
      .all()
    return {
      EmployeeList: rows.map((row) => ({
        employee_id: row.id,
        employee_name: row.name,
        torepaid_amount: fromCents(row.held),
      })),
    }
  },
})
