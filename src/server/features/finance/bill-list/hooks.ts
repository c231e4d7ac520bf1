import { M_STATISTICS_TYPE } from '@/domain/codes'
import { billFilter } from '@/protocol/finance/bill-list'
import { addListStatistics } from '@/server/engines/figures'
import { selectBills } from './filter'
import { requireListRights } from './modes'
import { totalsOf } from './totals'

export default [
  addListStatistics(M_STATISTICS_TYPE.GetBillList, billFilter, (caller, filter) => {
    requireListRights(caller, filter)
    return totalsOf(caller.book, filter, selectBills(caller, filter))
  }),
]
