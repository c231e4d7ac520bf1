import { addBillKinds, billDetails, billSources, copiesBills } from '@/server/engines/bills'
import { conversions } from './conversion'
import { BAD_DEBT, PAYABLE, RECEIVABLE } from './kinds'
import { listRegistrations } from './lists/registrations'
import { relatedDebts } from './related'

export default [
  ...listRegistrations,
  addBillKinds(RECEIVABLE, PAYABLE, BAD_DEBT),
  billSources.add(...conversions),
  billDetails.add(relatedDebts),
  copiesBills('应收款', RECEIVABLE),
  copiesBills('应付款', PAYABLE),
]
