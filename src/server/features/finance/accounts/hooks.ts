import { M_FLOW_TYPE } from '@/domain/codes'
import { accountRecords } from '@/server/db/master-records'
import { accounts } from '@/server/db/tables/master-data'
import { bookCreated, can, NO_RIGHT } from '@/server/engines/access'
import { addBillKinds, type BillKind } from '@/server/engines/bills'
import { clearsTable } from '@/server/engines/book-data'

/** A decrease is a bill with a negative amount. */
const INITIAL_BALANCE: BillKind = {
  flowType: M_FLOW_TYPE.BalanceInit,
  module: 'payment_account',
  area: 'transfer',
  direction: 'in',
  operations: (caller, _bill, usual) => ({
    edit: '初始余额不能修改，请增加或减少初始余额',
    delete: can(caller, 'payment_account', 'balanceset') ? usual.delete : NO_RIGHT,
  }),
}

export default [
  bookCreated.add((book) => accountRecords.insert(book, { name: '现金' })),
  addBillKinds(INITIAL_BALANCE),
  clearsTable('records', '支付账户', accounts),
]
