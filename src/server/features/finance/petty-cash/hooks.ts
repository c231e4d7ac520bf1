import { M_STATISTICS_TYPE } from '@/domain/codes'
import { pettyCashActions } from '@/protocol/finance/petty-cash'
import { requireRight } from '@/server/engines/access'
import { addBillKinds, billChanged, billDetails } from '@/server/engines/bills'
import { addListStatistics } from '@/server/engines/figures'
import { keepConversionSound } from './conversion'
import { totalHeld } from './holders'
import { APPLICATION, PETTY_CASH } from './kinds'
import { relatedPettyCash } from './related'

export default [
  addBillKinds(PETTY_CASH, APPLICATION),
  billChanged.add(keepConversionSound),
  billDetails.add(relatedPettyCash),
  addListStatistics(
    M_STATISTICS_TYPE.GetPettyCashEmployeeList,
    pettyCashActions.GetPettyCashEmployeeList.request,
    (caller, search) => {
      requireRight(caller, 'pettycash_list', 'show')
      return { total_torepaid_amount: totalHeld(caller, search) }
    },
  ),
]
